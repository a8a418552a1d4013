#include <QString>

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdio>
#include <map>

using namespace Qt::StringLiterals;

namespace {

// With as many decimals as it takes to show so many digits.
QString rounded(double number, int digits)
{
    const int beforePoint = number > 0 ? int(std::floor(std::log10(number))) + 1 : 1;
    return QString::number(number, 'f', std::max(0, digits - beforePoint));
}

QString duration(double seconds)
{
    for (const auto& [unit, perSecond] : {std::pair(u" s"_s, 1.0), {u" ms"_s, 1e3}, {u" µs"_s, 1e6}}) {
        if (seconds * perSecond >= 1)
            return rounded(seconds * perSecond, 3) + unit;
    }
    return rounded(seconds * 1e9, 3) + " ns"_L1;
}

// Why a benchmark gave up. Later versions of the library have another name for it.
std::string failureOf(const auto& run)
{
    if constexpr (requires { run.error_message; })
        return run.error_message;
    else
        return run.skip_message;
}

// One table of medians, in the order of the sources. Times on a busy machine say little; two times of the same run say
// more, so a benchmark named "Area/ours" is also compared with the others of its area, such as
// "Area/QString::contains". A benchmark that sets the counter "MB" is about memory.
class TableReporter : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override
    {
        for (const Run& run : runs) {
            Row& row = m_rows[run.family_index];
            row.name = QString::fromStdString(run.run_name.function_name);
            if (const std::string failure = failureOf(run); !failure.empty())
                row.failure = QString::fromStdString(failure);
            if (run.aggregate_name != "median")
                continue;
            row.median = run.GetAdjustedRealTime() / benchmark::GetTimeUnitMultiplier(run.time_unit);
            if (const auto megabytes = run.counters.find("MB"); megabytes != run.counters.end())
                row.megabytes = megabytes->second;
        }
    }

    void Finalize() override
    {
        std::map<QString, double> ours;
        for (const auto& [index, row] : m_rows) {
            if (row.name.endsWith("/ours"_L1))
                ours[row.area()] = row.median;
        }
        print({}, u"median"_s, u"ours takes"_s);
        for (const auto& [index, row] : m_rows) {
            const auto own = ours.find(row.area());
            if (!row.failure.isEmpty())
                print(row.name, row.failure, {});
            else if (row.megabytes > 0)
                print(row.name, rounded(row.megabytes, 3) + " MB"_L1, {});
            else if (own == ours.end() || row.name.endsWith("/ours"_L1))
                print(row.name, duration(row.median), {});
            else
                print(row.name, duration(row.median), rounded(own->second / row.median, 2) + " times"_L1);
        }
    }

private:
    struct Row {
        QString area() const { return name.section(u'/', 0, 0); }

        QString name, failure;
        double median = 0, megabytes = 0;
    };

    static void print(const QString& name, const QString& value, const QString& comparison)
    {
        std::puts(qPrintable(u"%1 %2 %3"_s.arg(name, -66).arg(value, 13).arg(comparison, 12)));
    }

    std::map<int64_t, Row> m_rows;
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
    TableReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
}
