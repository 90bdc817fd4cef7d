#include "modules/utilkit/NetCard.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <fstream>

std::string GetNetCardStr()
{
    const std::string folder = "/sys/class/net/";
    for (const files::Entry& card : files::Find(folder + "*")) {
        std::string address;
        std::ifstream(folder + card.name + "/address") >> address;
        const std::string digits = text::Upper(text::Replace(address, ":", ""));
        if (digits.find_first_not_of('0') != std::string::npos)
            return digits;
    }
    return {};
}
