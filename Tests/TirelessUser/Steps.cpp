#include "Steps.h"

#include <algorithm>
#include <numeric>
#include <ranges>

const Step& Subject::draw(Dice& dice) const
{
    auto steps = families | std::views::join;
    const int sum = std::accumulate(std::ranges::begin(steps), std::ranges::end(steps), 0,
        [](int frequencies, const Step& step) { return frequencies + step.frequency; });
    int drawn = dice.below(sum);
    return *std::ranges::find_if(steps, [&](const Step& step) { return (drawn -= step.frequency) < 0; });
}

const Subject& subjectOf(quint64 seed)
{
    static const Subject subjects[] = {
        {"everything",
            {assistantSteps(), copySteps(), extensionSteps(), layoutSteps(), recordSteps(), rowSteps(), searchSteps(),
                windowSteps()}},
        {"a look around", {windowSteps()}},
        {"copying and pasting", {copySteps(), rowSteps()}},
        {"forms", {recordSteps()}},
        {"finding and asking", {assistantSteps(), extensionSteps(), layoutSteps(), searchSteps()}},
    };
    return subjects[seed % std::size(subjects)];
}
