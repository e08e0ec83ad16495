// What the app asks of the phone it runs on. Here the answers come from settings, which tests change.
#pragma once
#include <functional>
#include <stdexcept>
#include <string>

namespace engine {

struct DeviceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct DeviceSettings {
    std::string filesFolder;  // of this app alone
    std::string appIdentifier = "zantor";
    std::string versionName = "1.0.0";
    int versionCode = 1;
    std::string platform = "Linux";  // or "Android", "iOS"
    bool refuses = false;            // the phone's own services throw
    bool developer = false;          // whoever works on the app has started it, and may do more

    // What the app asked for last.
    bool verticalSync = true;
    bool multiTouch = true;
    bool keepAwake = false;
    int frameRate = 60;
};

class Device {
public:
    static DeviceSettings& Settings();

    // Asked of the phone's own services: these throw DeviceError when they refuse.
    static std::string FilesFolder();
    static std::string AppIdentifier();
    static int VersionCode();

    // Known without asking.
    static const std::string& DataFolder() { return Settings().filesFolder; }
    static const std::string& VersionName() { return Settings().versionName; }

    static bool IsAndroid() { return Settings().platform == "Android"; }
    static std::string Model();   // of the machine
    static std::string Name();    // that its owner gave it
    static std::string System();  // its operating system, with its version

    static void SetVerticalSync(bool on) { Settings().verticalSync = on; }
    static void SetMultiTouch(bool on) { Settings().multiTouch = on; }
    static void SetKeepAwake(bool on) { Settings().keepAwake = on; }

    // Pictures a second that the app tries to show.
    static int FrameRate() { return Settings().frameRate; }
    static void SetFrameRate(int rate) { Settings().frameRate = rate; }

    // Tells the listeners, then every component, that the app is about to quit; the main loop ends after this
    // frame.
    static void Quit();
    static bool IsQuitting();

    // The number given back removes the listener again. Listeners outlast a Reset.
    static int AddQuitting(std::function<void()> listener);
    static void RemoveQuitting(int number);
};

}  // namespace engine
