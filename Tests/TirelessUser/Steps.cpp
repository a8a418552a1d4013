#include "Steps.h"

#include <algorithm>
#include <numeric>

const Step& drawStep(Dice& dice)
{
    static const std::vector<Step> all = [] {
        std::vector<Step> steps;
        for (const auto family : {assistantSteps(), copySteps(), extensionSteps(), layoutSteps(), recordSteps(),
                 rowSteps(), searchSteps(), windowSteps()})
            steps.insert(steps.end(), family.begin(), family.end());
        return steps;
    }();
    static const int sum = std::accumulate(
        all.begin(), all.end(), 0, [](int frequencies, const Step& step) { return frequencies + step.frequency; });

    int drawn = dice.below(sum);
    return *std::ranges::find_if(all, [&](const Step& step) { return (drawn -= step.frequency) < 0; });
}
