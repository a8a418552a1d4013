#include "Workspace/ContactsIntegrationPolicy.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

QStringList found(const QList<ContactSummary>& contacts, const QString& query, int limit = 10)
{
    QStringList identifiers;
    for (const auto& contact : ContactsIntegrationPolicy::filter(contacts, query, limit))
        identifiers.append(contact.id);
    return identifiers;
}

}

TEST(ContactsIntegrationPolicyTests, findsContactsByName)
{
    const QList<ContactSummary> contacts = {
        {u"4"_s, u"Zoë"_s, u"Bakery"_s, {}, {u"12-3"_s}},
        {u"2"_s, u"alice"_s, std::nullopt, {u"Alice@example.org"_s, u"a@example.com"_s}, {}},
        {u"1"_s, u" Alice "_s, std::nullopt, {}, {}},
        {u"3"_s, u"Bob"_s, std::nullopt, {}, {u"555"_s}},
    };
    const std::pair<QString, QStringList> cases[] = {
        {u" \n"_s, {u"1"_s, u"2"_s, u"3"_s, u"4"_s}},
        {QString(4096, u' ') + u"nobody"_s, {u"1"_s, u"2"_s, u"3"_s, u"4"_s}}, // cut before it is trimmed
        {u"ALICE"_s, {u"1"_s, u"2"_s}},
        {u"baker"_s, {u"4"_s}},
        {u"example.com"_s, {u"2"_s}},
        {u"12-"_s, {u"4"_s}},
        {u"123"_s, {}},
        {u"zoe"_s, {}},
    };
    for (const auto& [query, identifiers] : cases)
        EXPECT_EQ(found(contacts, query), identifiers) << query.trimmed().toStdString();

    EXPECT_EQ(found(contacts, u""_s, 2), QStringList({u"1"_s, u"2"_s}));
    for (const int limit : {0, -1})
        EXPECT_EQ(found(contacts, u""_s, limit), QStringList());
    EXPECT_EQ(found(QList<ContactSummary>(600, contacts.first()), u""_s, 600).size(), 512);
}

TEST(ContactsIntegrationPolicyTests, keepsAFewDifferentValues)
{
    const std::pair<QStringList, QStringList> cases[] = {
        {{u" "_s, u""_s}, {}}, {{u" b "_s}, {u"b"_s}},
        {{u"Ann"_s, u"ann"_s, u"Ánn"_s, u"A\u0301nn"_s, u"Bob"_s}, {u"Ann"_s, u"Bob"_s}},
        {{u"1"_s, u"2"_s, u"1-2"_s, u"12"_s, u"5"_s, u"6"_s}, {u"1"_s, u"2"_s, u"1-2"_s, u"12"_s}},
        {{u"कि"_s, u"कु"_s}, {u"कि"_s, u"कु"_s}}, // these marks are vowels
    };
    for (const auto& [values, kept] : cases)
        EXPECT_EQ(ContactsIntegrationPolicy::boundedValues(values), kept);
    EXPECT_EQ(ContactsIntegrationPolicy::boundedField(QString(5000, u'é') + u' '), QString(2048, u'é'));
    EXPECT_EQ(ContactsIntegrationPolicy::boundedField(u"\n"_s), std::nullopt);
}

TEST(ContactsIntegrationPolicyTests, writesAContactForPasting)
{
    ContactSummary contact = {u"1"_s, u" Ann"_s, u"  "_s, {u"a@x.org"_s, u"A@x.org"_s}, {u" 555 "_s}};
    EXPECT_EQ(ContactsIntegrationPolicy::clipboardText(contact), u" Ann\na@x.org\n555"_s);
    contact.organization = u"Bakery "_s;
    EXPECT_EQ(ContactsIntegrationPolicy::clipboardText(contact), u" Ann\nBakery\na@x.org\n555"_s);
}
