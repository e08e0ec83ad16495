// Sends the log to those who look after the app. It lives in the scene when there is a server to send it to.
#pragma once
#include <functional>

#include "engine/scene/Component.h"

namespace Zantor {

class Reporter : public engine::Component {
public:
    // Everybody who asks while a log is on its way hears of that one.
    virtual void RequestLogUpload(std::function<void(bool success)> onDone) = 0;
};

}  // namespace Zantor
