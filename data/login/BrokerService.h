#pragma once

// What a broker's own service module hears of the login, where the edition runs one.

namespace brokerservice
{

enum Event { LoginOpens = 0, LoginCloses = 1 };
void Trigger(int event);
void BeforeTradeLogin();
void AfterTradeLogin();

} // namespace brokerservice
