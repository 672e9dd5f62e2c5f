#pragma once

#include "Baselink/ReturnCode.h"

#include <string>

namespace IMG {
// Takes a picture with the sensor's camera and keeps it in the image folder of the memory card. The command is "jpg",
// or "jpeg" with up to three numbers for the camera. The reply also tells why there is no picture.
RetCodeT Capture(const std::string& strCommand, std::string& strReply);
} // namespace IMG
