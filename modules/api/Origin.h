#pragma once

// Who wrote a text decides what it may have the program do, wherever it lies. What the text names, brings or leads to has its origin.
enum class Origin {
    Own,     // the program, its edition or the user
    Outside, // a host, a site, a stranger: its links lead to the web alone and tell nothing of the user
};
