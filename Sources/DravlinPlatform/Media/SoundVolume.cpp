#include "Media/SoundVolume.h"

#include "Base/Background.h"
#include "Processes/ChildProgram.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// What the program printed; nothing when it isn't there or fails.
std::optional<QString> outputOf(const QString& program, const QStringList& arguments)
{
    try {
        const ChildProgram child{.program = program, .arguments = arguments, .timeLimit = std::chrono::seconds(5)};
        const ChildProgramResult result = child.run(Background::quitting());
        return result.exitCode == 0 ? std::optional(QString::fromUtf8(result.output)) : std::nullopt;
    } catch (const Error<ChildProgramError>&) {
        return std::nullopt;
    }
}

// "Volume: front-left: 45875 /  70% / -9.29 dB,   front-right: …"
std::optional<int> loudestChannel()
{
    const auto answer = outputOf(u"pactl"_s, {u"get-sink-volume"_s, u"@DEFAULT_SINK@"_s});
    std::optional<int> loudest;
    static const QRegularExpression percentage(u"(\\d+)%"_s);
    for (const QRegularExpressionMatch& channel : percentage.globalMatch(answer.value_or(QString())))
        loudest = std::max(loudest.value_or(0), channel.captured(1).toInt());
    return loudest;
}

}

bool SoundVolume::change(int percent)
{
    const QString step = QString::number(std::abs(percent)) + (percent < 0 ? "%-"_L1 : "%+"_L1);
    if (outputOf(u"wpctl"_s, {u"set-volume"_s, u"-l"_s, u"1.0"_s, u"@DEFAULT_AUDIO_SINK@"_s, step}))
        return true;
    const auto loudest = loudestChannel();
    if (!loudest)
        return false;
    // A relative step keeps the balance between the channels. This program would go beyond the full volume.
    const int allowed = std::min(percent, 100 - *loudest);
    const QString change = (allowed < 0 ? QString() : u"+"_s) + QString::number(allowed) + u'%';
    return outputOf(u"pactl"_s, {u"set-sink-volume"_s, u"@DEFAULT_SINK@"_s, change}).has_value();
}

bool SoundVolume::toggleMute()
{
    return outputOf(u"wpctl"_s, {u"set-mute"_s, u"@DEFAULT_AUDIO_SINK@"_s, u"toggle"_s})
        || outputOf(u"pactl"_s, {u"set-sink-mute"_s, u"@DEFAULT_SINK@"_s, u"toggle"_s});
}
