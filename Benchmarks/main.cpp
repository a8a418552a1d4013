#include <benchmark/benchmark.h>

#include <cstdio>
#include <map>
#include <string>
#include <vector>

namespace {

// Prints the median of each benchmark. Times on a busy machine say little; two times of the same run say more, so a
// benchmark named "Area/ours" is also compared with the others of its area, such as "Area/QString::contains".
class MedianReporter : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override
    {
        for (const Run& run : runs) {
            const std::string name = run.run_name.function_name;
            if (run.error_occurred)
                std::printf("%-50s failed: %s\n", name.c_str(), run.error_message.c_str());
            if (run.aggregate_name != "median")
                continue;
            std::printf("%-50s %12.3f %s\n", name.c_str(), run.GetAdjustedRealTime(), GetTimeUnitString(run.time_unit));
            if (const auto slash = name.find('/'); slash != std::string::npos)
                m_medians[name.substr(0, slash)][name.substr(slash + 1)] = run.GetAdjustedRealTime();
        }
    }

    void Finalize() override
    {
        for (const auto& [area, medians] : m_medians) {
            const auto ours = medians.find("ours");
            for (const auto& [name, median] : medians) {
                if (ours != medians.end() && name != "ours")
                    std::printf(
                        "%s takes %.2f times as long as %s\n", area.c_str(), ours->second / median, name.c_str());
            }
        }
    }

private:
    std::map<std::string, std::map<std::string, double>> m_medians;
};

}

int main(int argumentCount, char** arguments)
{
    // Repeated and shuffled, so that a disturbance hits both sides of a comparison.
    std::vector<char*> all(arguments, arguments + argumentCount);
    std::string defaults[] = {"--benchmark_repetitions=9", "--benchmark_enable_random_interleaving=true",
        "--benchmark_report_aggregates_only=true", "--benchmark_min_time=0.02"};
    for (std::string& flag : defaults)
        all.insert(all.begin() + 1, flag.data());
    int count = int(all.size());

    benchmark::Initialize(&count, all.data());
    if (benchmark::ReportUnrecognizedArguments(count, all.data()))
        return 1;
    MedianReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
}
