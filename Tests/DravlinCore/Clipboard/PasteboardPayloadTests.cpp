#include "Clipboard/PasteboardPayload.h"

#include "Support/Testing.h"

#include <stdexcept>

TEST(PasteboardPayloadTests, refusesAbsurdLimits)
{
    constexpr qint64 mebibyte = 1024 * 1024;
    const std::pair<qint64 ClipboardCaptureLimits::*, qint64> maxima[] = {
        {&ClipboardCaptureLimits::maxItemCount, 256},
        {&ClipboardCaptureLimits::maxRepresentationsPerItem, 16},
        {&ClipboardCaptureLimits::maxTextBytes, 16 * mebibyte},
        {&ClipboardCaptureLimits::maxURLBytes, mebibyte},
        {&ClipboardCaptureLimits::maxRichTextBytes, 32 * mebibyte},
        {&ClipboardCaptureLimits::maxImageBytes, 128 * mebibyte},
        {&ClipboardCaptureLimits::maxTotalBytes, 128 * mebibyte},
    };
    EXPECT_NO_THROW(ClipboardCaptureLimits().validate());
    for (const auto& [limit, maximum] : maxima) {
        ClipboardCaptureLimits limits;
        for (const qint64 accepted : {qint64(1), maximum}) {
            limits.*limit = accepted;
            EXPECT_NO_THROW(limits.validate()) << accepted;
        }
        for (const qint64 refused : {qint64(0), maximum + 1}) {
            limits.*limit = refused;
            EXPECT_THROW(limits.validate(), std::invalid_argument) << refused;
        }
    }
}

TEST(PasteboardPayloadTests, limitsEachTypeByItsFamily)
{
    using enum ClipboardKnownPasteboardType;
    const ClipboardCaptureLimits limits{1, 2, 3, 5, 6, 7, 8};
    const qint64 expected[] = {3, 3, 5, 5, 7, 7, 7, 7, 6, 6, 4};
    for (const auto type : allCases<ClipboardKnownPasteboardType>())
        EXPECT_EQ(limits.byteLimit(type), expected[int(type)]) << rawValue(type).toStdString();
}
