#include "Wayland/ActivationToken.h"
#include "Wayland/ActiveProgram.h"
#include "Wayland/DataControlProtocol.h"
#include "Wayland/VirtualKeyboard.h"

#include <wayland-server.h>

#include <algorithm>
#include <array>
#include <iostream>
#include <list>
#include <map>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

// A Wayland compositor without a screen. All that programs can do there is copy and paste, through the data control
// whose name it is given, if any, or bring others to the front, if it is given that of KDE's list of windows, or press
// keys, if it is given that of their keyboards, or see which window is in use, if it is given that of another such
// list. It prints its own name when it is ready, and then each of these keys.
namespace {

using Protocol = Wayland::DataControlProtocol;

const Protocol* protocol = nullptr;
std::list<wl_resource*> devices; // one for each program that takes part
std::map<wl_resource*, std::list<std::string>> sources; // what they have copied, by its formats
std::map<wl_resource*, wl_resource*> offers; // of those
wl_resource* selected = nullptr;

wl_resource* create(wl_resource* asker, const wl_interface& kind, uint32_t number, wl_dispatcher_func_t onRequest,
    wl_resource_destroy_func_t onEnd)
{
    wl_resource* const object = wl_resource_create(wl_resource_get_client(asker), &kind, 1, number);
    wl_resource_set_dispatcher(object, onRequest, nullptr, nullptr, onEnd);
    return object;
}

int onOffer(const void*, void* offer, uint32_t request, const wl_message*, wl_argument* arguments)
{
    if (request != Protocol::receive) {
        wl_resource_destroy(static_cast<wl_resource*>(offer));
        return 0;
    }
    if (const auto found = offers.find(static_cast<wl_resource*>(offer)); found != offers.end())
        wl_resource_post_event(found->second, Protocol::send, arguments[0].s, arguments[1].h);
    ::close(arguments[1].h);
    return 0;
}

void tell(wl_resource* device)
{
    wl_resource* offer = nullptr;
    if (selected) {
        if (std::ranges::count(sources[selected], "a mistake") > 0)
            return wl_resource_post_error(device, 0, "theirs");
        if (std::ranges::count(sources[selected], "after nothing") > 0)
            wl_resource_post_event(device, Protocol::selection, nullptr);
        if (std::ranges::count(sources[selected], "for the mouse, too") > 0)
            wl_resource_post_event(device, Protocol::primarySelection, nullptr);
        offer = create(device, protocol->offer, 0, onOffer, [](wl_resource* gone) { offers.erase(gone); });
        offers[offer] = selected;
        wl_resource_post_event(device, Protocol::newOffer, offer);
        for (const std::string& format : sources[selected])
            wl_resource_post_event(offer, 0, format.c_str());
    }
    wl_resource_post_event(device, Protocol::selection, offer);
}

void select(wl_resource* source)
{
    if (selected)
        wl_resource_post_event(selected, Protocol::cancelled);
    selected = source;
    for (wl_resource* device : devices)
        tell(device);
}

int onSource(const void*, void* source, uint32_t request, const wl_message*, wl_argument* arguments)
{
    if (request == Protocol::addFormat)
        sources[static_cast<wl_resource*>(source)].push_back(arguments[0].s);
    else
        wl_resource_destroy(static_cast<wl_resource*>(source));
    return 0;
}

void onSourceEnd(wl_resource* source)
{
    std::erase_if(offers, [&](const auto& offer) { return offer.second == source; });
    sources.erase(source);
    if (selected == source) {
        selected = nullptr;
        select(nullptr);
    }
}

int onDevice(const void*, void* device, uint32_t request, const wl_message*, wl_argument* arguments)
{
    if (request == Protocol::setSelection)
        select(reinterpret_cast<wl_resource*>(arguments[0].o));
    else
        wl_resource_destroy(static_cast<wl_resource*>(device));
    return 0;
}

int onManager(const void*, void* manager, uint32_t request, const wl_message*, wl_argument* arguments)
{
    auto* const asker = static_cast<wl_resource*>(manager);
    if (request == Protocol::createSource) {
        create(asker, protocol->source, arguments[0].n, onSource, onSourceEnd);
    } else if (request == Protocol::createDevice) {
        devices.push_back(
            create(asker, protocol->device, arguments[0].n, onDevice, [](wl_resource* gone) { devices.remove(gone); }));
        tell(devices.back());
    } else {
        wl_resource_destroy(asker);
    }
    return 0;
}

int onToken(const void*, void* token, uint32_t request, const wl_message*, wl_argument* arguments)
{
    static std::string answer = "refused";
    if (request == Wayland::ActivationProtocol::setSerial && arguments[1].o)
        answer = "granted";
    else if (request == Wayland::ActivationProtocol::commit)
        wl_resource_post_event(static_cast<wl_resource*>(token), 0, answer.c_str());
    return 0;
}

int onActivation(const void*, void* manager, uint32_t, const wl_message*, wl_argument* arguments)
{
    create(static_cast<wl_resource*>(manager), Wayland::ActivationProtocol::token, arguments[0].n, onToken, nullptr);
    return 0;
}

int ignore(const void*, void*, uint32_t, const wl_message*, wl_argument*) { return 0; }

using Keyboard = Wayland::VirtualKeyboard::Protocol;
const std::string userKeymap = "the user's keys";
bool isUserTyping = true; // else there is no keyboard, as on Sway once that of a program has gone

int onKeyboard(const void*, void*, uint32_t request, const wl_message*, wl_argument* arguments)
{
    static std::string keymap = "no keys";
    static uint32_t modifiers = 0, layout = 0;
    if (request == Keyboard::setKeymap) {
        std::array<char, 100> read = {};
        keymap.assign(read.data(), std::size_t(::pread(arguments[1].h, read.data(), read.size(), 0)));
        ::close(arguments[1].h);
    } else if (request == Keyboard::changeKey) {
        isUserTyping = false;
        std::cout << arguments[1].u << (arguments[2].u ? " down" : " up") << ", modifiers " << modifiers << ", layout "
                  << layout << " of " << keymap << std::endl;
    } else {
        modifiers = arguments[0].u;
        layout = arguments[3].u;
    }
    return 0;
}

int onKeyboards(const void*, void* manager, uint32_t, const wl_message*, wl_argument* arguments)
{
    create(static_cast<wl_resource*>(manager), Keyboard::keyboard, arguments[1].n, onKeyboard, nullptr);
    return 0;
}

int onSeat(const void*, void* seat, uint32_t request, const wl_message*, wl_argument* arguments)
{
    if (request != WL_SEAT_GET_KEYBOARD)
        return 0;
    wl_resource* const keyboard =
        create(static_cast<wl_resource*>(seat), wl_keyboard_interface, arguments[0].n, ignore, nullptr);
    if (!isUserTyping)
        return 0;
    const int keymap = ::memfd_create("keymap", MFD_CLOEXEC);
    std::ignore = ::write(keymap, userKeymap.data(), userKeymap.size());
    wl_resource_post_event(
        keyboard, WL_KEYBOARD_KEYMAP, WL_KEYBOARD_KEYMAP_FORMAT_XKB_V1, keymap, uint32_t(userKeymap.size()));
    ::close(keymap);
    return 0;
}

using Windows = Wayland::WindowListProtocol;

// Of two, the later one is in use.
void showWindows(wl_resource* list)
{
    for (const std::string program : {"editor", "quiet"}) {
        wl_resource* const window = create(list, Windows::window, 0, ignore, nullptr);
        wl_resource_post_event(list, Windows::newWindow, window);
        wl_resource_post_event(window, Windows::program, program.c_str());
        uint32_t active = Windows::active;
        wl_array states{program == "quiet" ? sizeof active : 0, 0, &active};
        wl_resource_post_event(window, Windows::state, &states);
    }
}

// Lets programs find an object of this kind, whose requests are answered so, and which may begin by itself.
void announce(wl_display* display, const wl_interface& kind, int version, wl_dispatcher_func_t onRequest,
    void (*begin)(wl_resource*) = nullptr)
{
    struct Global {
        const wl_interface& kind;
        wl_dispatcher_func_t onRequest;
        void (*begin)(wl_resource*);
    };
    const auto bind = [](wl_client* client, void* data, uint32_t wanted, uint32_t number) {
        const auto* global = static_cast<const Global*>(data);
        wl_resource* const object = wl_resource_create(client, &global->kind, int(wanted), number);
        wl_resource_set_dispatcher(object, global->onRequest, nullptr, nullptr, nullptr);
        if (global->begin)
            global->begin(object);
    };
    wl_global_create(display, &kind, version, new Global{kind, onRequest, begin}, bind);
}

}

int main(int argumentCount, char** arguments)
{
    wl_display* const display = wl_display_create();
    announce(display, wl_seat_interface, 2, onSeat);
    if (argumentCount > 1 && (protocol = Protocol::withManager(arguments[1])))
        announce(display, protocol->manager, 1, onManager);
    if (const char* const windows = Wayland::ActivationProtocol::listOfWindows;
        argumentCount > 1 && std::string(arguments[1]) == windows) {
        announce(display, *new wl_interface{windows, 1, 0, nullptr, 0, nullptr}, 1, ignore);
        announce(display, Wayland::ActivationProtocol::manager, 1, onActivation);
    }
    if (argumentCount > 1 && std::string(arguments[1]) == Keyboard::manager.name)
        announce(display, Keyboard::manager, 1, onKeyboards);
    if (argumentCount > 1 && std::string(arguments[1]) == Windows::list.name)
        announce(display, Windows::list, 1, ignore, showWindows);
    std::cout << wl_display_add_socket_auto(display) << std::flush;
    wl_display_run(display);
}
