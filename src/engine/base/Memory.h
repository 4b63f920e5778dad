// What the C library does with memory that the game has given back.
#pragma once

namespace tovrik::Memory {

// Once, at the start. Pictures and models come by the megabyte while a scene loads. The C library would keep their
// memory for others as large, which hardly ever come; from now on it goes back to the system.
void ReturnLargeOnes();

// The many small pieces, too, as far as they lie together: takes milliseconds, in which nobody else gets memory.
void ReturnAll();

}  // namespace tovrik::Memory
