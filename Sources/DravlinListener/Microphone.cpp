#include "Microphone.h"

#include <pulse/pulseaudio.h>
#include <pulse/simple.h>

#include <chrono>
#include <memory>
#include <thread>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t samplesPerSecond = 16'000;
constexpr std::size_t pieceBytes = 3'200;

// Without a microphone, servers offer to record what the loudspeakers play.
void noteMicrophone(pa_context*, const pa_source_info* source, int, void* answer)
{
    if (source)
        *static_cast<bool*>(answer) = source->monitor_of_sink == PA_INVALID_INDEX;
}

}

bool hasMicrophone()
{
    const std::unique_ptr<pa_mainloop, decltype(&pa_mainloop_free)> loop(pa_mainloop_new(), pa_mainloop_free);
    const std::unique_ptr<pa_context, void (*)(pa_context*)> server(
        pa_context_new(pa_mainloop_get_api(loop.get()), "Dravlin"), [](pa_context* context) {
            pa_context_disconnect(context);
            pa_context_unref(context);
        });
    const auto state = [&] { return pa_context_get_state(server.get()); };
    pa_context_connect(server.get(), nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
    while (PA_CONTEXT_IS_GOOD(state()) && state() != PA_CONTEXT_READY)
        pa_mainloop_iterate(loop.get(), true, nullptr);

    bool answer = false;
    pa_operation* const question =
        pa_context_get_source_info_by_name(server.get(), "@DEFAULT_SOURCE@", noteMicrophone, &answer);
    while (question && pa_operation_get_state(question) == PA_OPERATION_RUNNING)
        pa_mainloop_iterate(loop.get(), true, nullptr);
    if (question)
        pa_operation_unref(question);
    return answer;
}

Microphone::Microphone(std::function<void()> firstSound) : m_firstSound(std::move(firstSound))
{
    std::thread(&Microphone::record, this).detach();
}

std::optional<Microphone::Piece> Microphone::next()
{
    constexpr auto patience = 5s; // a headset may need some time to wake up
    std::unique_lock lock(m_mutex);
    m_changed.wait_for(lock, patience, [this] { return m_isOver || !m_pieces.empty(); });
    if (m_pieces.empty())
        return std::nullopt;
    const Piece piece = std::move(m_pieces.front());
    m_pieces.pop_front();
    return piece;
}

void Microphone::close()
{
    constexpr auto twoPieces = 200ms;
    std::unique_lock lock(m_mutex);
    m_isClosing = true;
    m_changed.wait_for(lock, twoPieces, [this] { return m_isOver; });
    m_isOver = true;
    m_changed.notify_all();
}

bool Microphone::hasFailed()
{
    const std::lock_guard lock(m_mutex);
    return !m_isClosing;
}

void Microphone::record()
{
    const pa_sample_spec format{PA_SAMPLE_S16NE, samplesPerSecond, 1};
    constexpr auto usual = std::uint32_t(-1);
    const pa_buffer_attr buffer{usual, usual, usual, usual, pieceBytes};
    pa_simple* const stream =
        pa_simple_new(nullptr, "Dravlin", PA_STREAM_RECORD, nullptr, "Dictation", &format, nullptr, &buffer, nullptr);

    constexpr int aSecond = 10;
    Piece piece(pieceBytes / sizeof(Piece::value_type));
    for (int count = 0; stream && pa_simple_read(stream, piece.data(), pieceBytes, nullptr) == 0; ++count) {
        if (count == 0)
            m_firstSound();
        else if (count % aSecond == 0 && !hasMicrophone())
            break; // it was unplugged, and the server went on with the loudspeakers
        const std::lock_guard lock(m_mutex);
        if (!m_isOver)
            m_pieces.push_back(piece);
        m_changed.notify_all();
        if (m_isClosing)
            break;
    }
    if (stream)
        pa_simple_free(stream);
    const std::lock_guard lock(m_mutex);
    m_isOver = true;
    m_changed.notify_all();
}
