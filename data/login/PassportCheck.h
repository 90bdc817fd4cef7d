#pragma once

// A user whom the edition's web service knows.

#include <functional>
#include <string>
#include <string_view>

// The service's address with "qzv_username" and "qzv_password" or "qzv_md5password" filled in.
std::string ExpandUserMacros(std::string_view address, std::string_view user, std::string_view password);

// 1 when the service accepts the user; else 0 with its reason. Windows live on meanwhile.
int VerifyPassportUser(std::string_view address, std::string& answer, const std::function<bool()>& isWanted);
