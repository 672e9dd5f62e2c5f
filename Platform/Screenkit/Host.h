#pragma once

#include "Screenkit/Geometry.h"
#include "Toolbox/Text.h"

#include <array>
#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <vector>

namespace OBS {
class SubjectC;
}

// The one Qt name in the toolkit's headers
class QImage;

namespace GUI {
// What the user sees
struct ScreenStateT {
    struct ItemT {
        RectT rect;
        StringC text;
    };
    StringC caption;
    StringC title;
    StringC message;
    std::vector<StringC> tabs;
    short activeTab = -1;

    // Everything written between title and message line, in reading order
    std::vector<ItemT> texts;

    // Both rows of the key bar
    std::array<StringC, 12> keys;
    std::array<bool, 12> keyEnabled{};

    std::map<short, unsigned short> icons;
    bool shift = false;
    bool modal = false;
    bool busy = false;

    // In title, texts or message
    bool Contains(const StringC&) const;

    // A box that closes by itself, as while the telescope turns: its only key is STOP
    bool IsWaiting() const;

    // All of it, as a person reads it
    StringC Describe() const;
};

// The exit code is one for the whole program: 0 complete, 1 stopped or a line that cannot be read, 3 a failed "expect"
struct PlayResultT {
    int exitCode = 0;

    // Names file and line, and what the screen held; empty when complete
    std::string message;

    // By the user
    bool isStopped = false;

    // Its last line was "expect" or "shot": a question that stands there is meant
    bool hasLooked = false;
};

// All functions: any thread
class HostC {
public:
    static constexpr short WIDTH = 320;
    static constexpr short HEIGHT = 240;

    // Each finished picture, in the screen thread; empty: none
    static void SetDisplay(std::function<void(const QImage&)>, bool colour = true);

    // A copy of the last one; black when off
    static QImage GetPicture();

    // PNG
    static bool SaveScreenshot(const std::string& file);

    // KeyT or a character. Clicked: with the mouse, as a touch
    static void Key(unsigned short key, bool pressed, bool clicked = false);

    // Repeated with down true while the pen moves
    static void Touch(short x, short y, bool down);

    // Tells of every key and touch, on the thread that brings it: somebody uses the instrument
    static OBS::SubjectC* GetInputSubject();

    // The keys and touches of the user, and what the host adds
    static bool StartRecording(const std::string& file);
    static void StopRecording();
    static bool IsRecording();

    // A line for the line handler, which has just been obeyed. Nothing happens while no recording runs
    static void Record(const std::string& line);

    // Recorded events, and lines written by hand: press, type, tap, expect, shot, the host's. False: no line to play
    static bool Play(const std::string& file, bool fast = false);
    // The milliseconds before each key of a sequence written by hand, for someone who watches; 0 at first
    static void SetPlayPace(long ms);
    static void StopPlaying();
    static bool IsPlaying();

    // Event 1: playing has ended; datum 1 complete, 0 stopped
    static OBS::SubjectC* GetMacroSubject();

    // How the last playing has ended; set before the subject notifies
    static PlayResultT GetPlayResult();

    // Where "shot" saves; the current folder at first
    static void SetScreenshotFolder(const std::string&);

    // Gets every line whose word the player does not know, in the player's thread. It answers why it refuses the line,
    // or nothing.
    static void SetLineHandler(std::function<std::string(const std::string& line)>);

    // Gets every key that a sequence presses, and with key 0 the place of each touch, in the player's thread
    static void SetInputDisplay(std::function<void(unsigned short key, const PointT&)>);

    // Tests
    static bool WaitIdle(long timeoutMs = 5000);

    // Asked after every picture
    static bool WaitFor(const std::function<bool(const ScreenStateT&)>&, long timeoutMs = 5000);

    static ScreenStateT GetScreen();

    // A note has passed through the message line since the last key
    static bool HasTold(const StringC& text);

    // Why an input was refused since the last key; empty: none was
    static StringC GetRefusal();

    // What was told and refused so far is known
    static void ForgetTold();

    // Each pressed, released and waited for
    static void Press(std::initializer_list<unsigned short> keys);

    // The same by touch. Never the second one of a double click, however soon it comes
    static void Tap(short x, short y);

    static void Type(const StringC&);
};
} // namespace GUI
