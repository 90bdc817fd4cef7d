#pragma once

// What a broker's own service module hears of the login, and what it may allow. Without the module, or an entry of it,
// nothing happens.

namespace brokerservice
{

enum Event { LoginOpens = 0, LoginCloses = 1 };
void Trigger(int event, int value); // the first three only where the edition runs the module
void BeforeTradeLogin();
void AfterTradeLogin();

bool IsAllowedWithoutTrade(); // functions that else want a trade account

} // namespace brokerservice
