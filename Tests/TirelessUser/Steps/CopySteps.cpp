#include "Steps.h"

using namespace Qt::StringLiterals;

namespace {

using enum ClipboardOwner::Manner;

void copyText(Person& person) { person.copyText(person.dice.word() + u' ' + person.dice.word()); }

void copySecret(Person& person)
{
    const QString secret = person.dice.word() + person.dice.word();
    person.note(u"copies the secret “%1”"_s.arg(secret));
    person.copy({{"UTF8_STRING", secret.toUtf8()}, {"x-kde-passwordManagerHint", "secret"}});
    person.secrets.append(secret);
    person.hesitate();
}

void copyFromAHangingProgram(Person& person)
{
    person.note(u"copies in a program that then hangs or ends"_s);
    person.copy({{"UTF8_STRING", "never"}}, person.dice.pick(std::array{silent, endless, dying}));
    person.hesitate();
}

constexpr Step steps[] = {
    {"copies a text", 10, copyText},
    {"copies a secret", 2, copySecret},
    {"copies in a program that hangs", 1, copyFromAHangingProgram},
};

}

std::span<const Step> copySteps() { return steps; }
