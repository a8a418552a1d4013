#include "Settings/AboutPanelController.h"

#include "Applications/Launch.h"
#include "Background/Background.h"
#include "Base/Publisher.h"
#include "Base/Reason.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

void openWebsite(const QString& host)
{
    const auto open = [host](std::stop_token) { Launch::address(Address::parse("https://"_L1 + host + u'/').value()); };
    const auto report = [host](std::future<void> opened) {
        try {
            opened.get();
        } catch (const AnyError& error) {
            qWarning("A web site wasn't opened: %s", qUtf8Printable(error.name()));
            Alert::open(nullptr, {.title = withReason(host + " could not be opened."_L1, error)});
        }
    };
    Background::run(qApp, Background::Kind::longWait, open, report).letFinish();
}

Alert::Button websiteButton(const QString& host)
{
    return {host, [host] { openWebsite(host); }};
}

}

QPointer<Alert> AboutPanelController::show()
{
    const QString product = Publisher::productHost.toString(), company = Publisher::companyHost.toString();
    const QStringList lines = {
        u"Owner & Developer: %1"_s.arg(Publisher::credit),
        u"المالك والمطور: %1"_s.arg(Publisher::arabicCredit),
        {},
        u"Publisher: %1"_s.arg(Publisher::company),
        product + u"  •  "_s + company,
        {},
        Publisher::copyright.toString(),
        {},
        u"Privacy: Clipboard history stays on this computer. No account, analytics, advertising, or automatic cloud "
        "sync is required."_s,
    };
    return Alert::open(nullptr,
        {.title = u"Dravlin — Launch, search, paste."_s,
            .text = lines.join(u'\n'),
            .picture = QGuiApplication::windowIcon(),
            .buttons = {{u"Close"_s}, websiteButton(product), websiteButton(company)}});
}
