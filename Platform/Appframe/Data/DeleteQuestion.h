#pragma once

#include <functional>

namespace GUI {
class ListIteratorC;
}

// Another card may come in while a question about a row stands; then the list has been read anew and stands elsewhere.
namespace ABL {
class DatabaseListIteratorC;

// True: the user agrees, and the list stands on what he was asked about. He is told when that is there no more
bool MayDelete(GUI::ListIteratorC&, const std::function<bool()>& ask);

// A job of that name on another card is another one.
bool MayDelete(DatabaseListIteratorC&, const std::function<bool()>& ask);
} // namespace ABL
