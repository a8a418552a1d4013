#include "Desktop/KdeShortcuts.h"

#include "Base/UserFolders.h"
#include "GLib/SessionService.h"
#include "System/PreferenceSuite.h"

#include <QByteArrayList>
#include <QKeySequence>

using namespace Qt::StringLiterals;

namespace {

using Value = GLib::Owned<GVariant>;

constexpr const char* launcher = "global.launcher"; // as ShortcutPortal has it
// What KDE calls Dravlin.
const QByteArray onPlasma6 = UserFolders::dravlin.toUtf8();
const QByteArray onPlasma5 = onPlasma6 + "Dravlin";
constexpr gint32 altSpace = int(Qt::ALT) | int(Qt::Key_Space);

// The value of this type that it answers, or null.
Value ask(const char* type, const char* method, GVariant* arguments, const char* path = "/kglobalaccel",
    const char* interface = "org.kde.KGlobalAccel")
{
    const Value answer = GLib::askSessionService("org.kde.kglobalaccel", path, interface, method, arguments);
    const bool hasIt = answer && g_variant_n_children(answer.get()) == 1;
    Value value(hasIt ? g_variant_get_child_value(answer.get(), 0) : nullptr);
    return value && g_variant_is_of_type(value.get(), G_VARIANT_TYPE(type)) ? std::move(value) : nullptr;
}

// Shortcuts are lists: the program, the name, and both as people read them.
Value named(const QByteArray& program, const QByteArray& name, const QByteArray& title = {})
{
    const char* const texts[] = {program.constData(), name.constData(), "Dravlin", title.constData()};
    return Value(g_variant_ref_sink(g_variant_new_strv(texts, std::size(texts))));
}

// The shortcut that has the key, or null.
Value holder(gint32 key)
{
    Value shortcut = ask("as", "action", g_variant_new("(i)", key));
    return shortcut && g_variant_n_children(shortcut.get()) == 4 ? std::move(shortcut) : nullptr;
}

QByteArray text(const Value& shortcut, gsize index)
{
    const char* text = nullptr;
    g_variant_get_child(shortcut.get(), index, "&s", &text);
    return text;
}

QByteArray ownProgram() { return qEnvironmentVariableIntValue("KDE_SESSION_VERSION") >= 6 ? onPlasma6 : onPlasma5; }

constexpr gint32 takenKey = 0; // stands in the list for one that another program had already

Value listFor(const Value& shortcut) { return ask("ai", "shortcut", g_variant_new("(@as)", shortcut.get())); }

QList<gint32> entriesOf(const Value& list)
{
    gsize count = 0;
    const auto* const keys =
        list ? static_cast<const gint32*>(g_variant_get_fixed_array(list.get(), &count, sizeof(gint32))) : nullptr;
    return QList<gint32>(keys, keys + count);
}

QList<gint32> keysOf(const Value& shortcut)
{
    QList<gint32> found = entriesOf(listFor(shortcut));
    found.removeAll(takenKey);
    return found;
}

GVariant* listOf(const QList<gint32>& keys)
{
    return g_variant_new_fixed_array(G_VARIANT_TYPE_INT32, keys.constData(), gsize(keys.size()), sizeof(gint32));
}

void set(const Value& shortcut, const QList<gint32>& keys)
{
    ask("()", "setForeignShortcut", g_variant_new("(@as@ai)", shortcut.get(), listOf(keys)));
}

gint32 numberOf(const QString& trigger)
{
    const QString key = trigger.section(u'+', -1);
    bool isSign = false;
    const int sign = key.toInt(&isSign, 0); // "0x3c"
    const QString keys = trigger.chopped(key.size()) + (isSign ? QString(QChar(sign)) : key == u"comma" ? u","_s : key);
    return QKeySequence::fromString(keys)[0].toCombined();
}

// KDE keeps the sign that the key wrote with Shift when it was added, and it writes another one in each layout: a
// letter in Bulgarian and Hindi.
bool isSameKey(gint32 one, gint32 other)
{
    const auto isSign = [](gint32 key) {
        const QChar character(key & 0xFFFF);
        const bool isOnLatinKey = character < QChar(0x80) && !character.isPunct() && !character.isSymbol();
        return QKeyCombination::fromCombined(key).key() <= 0xFFFF && !isOnLatinKey;
    };
    constexpr gint32 modifiers = int(Qt::ALT) | int(Qt::CTRL) | int(Qt::META);
    return one == other || (isSign(one) && isSign(other) && (one & modifiers) == (other & modifiers));
}

// KRunner has Alt+Space from the beginning. From the next login on, KDE lists it for us like a key that the user has
// switched off.
bool wasAltSpaceEverOurs(bool isOurs)
{
    const QString noted = u"hadAltSpaceFromKde"_s;
    PreferenceSuite suite(consentSuite);
    if (suite.value(noted) == Json::Value{true})
        return true;
    if (isOurs) {
        try {
            suite.change([&](Json::Object& values) { values[noted] = {true}; });
        } catch (const AnyError& error) {
            qWarning("That KDE gave Alt+Space wasn't noted: %s", error.what());
        }
    }
    return isOurs;
}

bool isYes(const Value& answer) { return answer && g_variant_get_boolean(answer.get()); }

bool isRunning(const QByteArray& program)
{
    const Value path = ask("o", "getComponent", g_variant_new("(s)", program.constData()));
    return path
        && isYes(ask("b", "isActive", g_variant_new("()"), g_variant_get_string(path.get(), nullptr),
            "org.kde.kglobalaccel.Component"));
}

}

void KdeShortcuts::add(const QString& name, const QString& title, const QString& trigger)
{
    const gint32 number = numberOf(trigger);
    const QByteArray program = ownProgram();
    const QByteArray itsName = name.toUtf8();
    const Value shortcut = named(program, itsName, title.toUtf8());
    ask("()", "doRegister", g_variant_new("(@as)", shortcut.get()));
    // A Dravlin that ran under another name keeps its keys from this one until then. In a terminal, it had that one's.
    QByteArrayList formers{onPlasma5, "org.kde.konsole", "org.kde.konsoleDravlin"};
    if (const Value other = holder(number); other && text(other, 1) == itsName)
        formers.append(text(other, 0));
    formers.removeAll(program);
    for (const QByteArray& former : std::as_const(formers)) {
        const QList<gint32> itsEntries = entriesOf(listFor(named(former, itsName)));
        if (isYes(ask("b", "unregister", g_variant_new("(ss)", former.constData(), itsName.constData())))
            && keysOf(shortcut).isEmpty())
            set(shortcut, itsEntries);
    }
    constexpr guint32 asDefault = 8, unlessChosen = 0;
    for (const guint32 way : {asDefault, unlessChosen})
        ask("()", "setShortcut", g_variant_new("(@as@aiu)", shortcut.get(), listOf({number}), way));
}

bool KdeShortcuts::isGivenUp(const QString& name, const QString& trigger)
{
    const Value list = listFor(named(ownProgram(), name.toUtf8()));
    const QList<gint32> entries = entriesOf(list);
    const gint32 key = numberOf(trigger);
    const bool isOurs = std::ranges::any_of(entries, std::bind_front(isSameKey, key));
    if (key == altSpace && !wasAltSpaceEverOurs(isOurs) && entries.isEmpty())
        return false;
    return list && !isOurs && !entries.contains(takenKey);
}

void KdeShortcuts::releaseAltSpace()
{
    if (const Value shortcut = holder(altSpace)) {
        QList<gint32> keys = keysOf(shortcut);
        keys.removeAll(altSpace);
        set(shortcut, keys);
    }
}

void KdeShortcuts::giveAltSpace()
{
    const Value all = ask("aas", "allMainComponents", g_variant_new("()"));
    for (gsize index = 0; all && index < g_variant_n_children(all.get()); ++index) {
        const Value names(g_variant_get_child_value(all.get(), index));
        const QByteArray program = text(names, 0);
        const Value shortcut = named(program, launcher);
        if (isRunning(program)) // the others have no such shortcut, or it is left of a Dravlin that ran elsewhere
            set(shortcut, keysOf(shortcut) << altSpace);
    }
}

bool KdeShortcuts::isAltSpaceOurs()
{
    const Value shortcut = holder(altSpace);
    return shortcut && text(shortcut, 1) == launcher && isRunning(text(shortcut, 0));
}
