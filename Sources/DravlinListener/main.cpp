#include "Microphone.h"
#include "Recognizer.h"

#include <csignal>
#include <cstdio>
#include <sys/prctl.h>
#include <sysexits.h>
#include <thread>
#include <unistd.h>

// Listens to the microphone for Dravlin, from its start until SIGTERM: see Media/SpeechListener.h. Each line that it
// prints is all that was said so far; an empty one says that the first sound is there. Called without a model, it tells
// by its exit code whether there is a microphone. It is a program of its own because the engine is large, a damaged
// model crashes it, and a sound server can keep it waiting for ever. No sound leaves its memory.

namespace {

void print(const std::string& text)
{
    std::puts(text.c_str());
    std::fflush(stdout);
}

int listen(Microphone& microphone, char** model)
{
    SpeechEngine engine(model[0], model[1], model[2]);
    if (!engine.isReady())
        return EX_CONFIG;
    Recognizer recognizer(engine);
    std::string printed;
    while (const auto sound = microphone.next()) {
        recognizer.hear(*sound);
        if (const std::string text = recognizer.text(); text != printed)
            print(printed = text);
    }
    recognizer.finishPhrase();
    print(recognizer.text());
    return microphone.hasFailed() ? EX_IOERR : EX_OK;
}

}

int main(int argumentCount, char** arguments)
{
    if (argumentCount == 1)
        return hasMicrophone() ? EX_OK : EX_UNAVAILABLE;
    if (argumentCount != 4)
        return EX_USAGE;

    ::prctl(PR_SET_PDEATHSIG, SIGKILL); // without Dravlin, nobody could close the microphone
    ::prctl(PR_SET_DUMPABLE, 0); // after a crash, the system would save what was said with the rest of the memory
    sigset_t stop;
    ::sigemptyset(&stop);
    ::sigaddset(&stop, SIGTERM);
    ::pthread_sigmask(SIG_BLOCK, &stop, nullptr);

    Microphone microphone([] { print({}); });
    std::thread([&] {
        int signal = 0;
        ::sigwait(&stop, &signal);
        microphone.close();
    }).detach();
    ::_exit(listen(microphone, arguments + 1)); // exit() would destroy what the threads are using
}
