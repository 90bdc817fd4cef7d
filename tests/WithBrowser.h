#pragma once

// For a test program that shows a page in the browser. The engine frees some objects as their base class; the sanitizer is told to bear
// with it. The leak check also guesses where the thread-local values of a library lie that was loaded late, and now and then crashes on
// a wrong guess; it finds them among the loader's memory anyway.

extern "C" [[gnu::used]] inline const char* __asan_default_options() { return "new_delete_type_mismatch=0:intercept_tls_get_addr=0"; }
