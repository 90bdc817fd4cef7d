#pragma once

// Many small records out of a few large pieces of memory.

#include <cstddef>
#include <deque>
#include <mutex>

// Pieces of memory that are freed together. A chain is known by its newest piece.
struct alignas(std::max_align_t) BlockChain
{
    static BlockChain* Create(BlockChain** chain, size_t count, size_t size); // null without memory
    static void FreeChain(BlockChain* block);                                 // and all older ones
    char* GetRoom() { return reinterpret_cast<char*>(this + 1); }

    BlockChain* older;
};

// Pointers, first in, first out.
class CLinkList
{
public:
    void AddTail(void* pointer) { m_pointers.push_back(pointer); }
    void* RemoveHead(); // of a list that isn't empty
    void RemoveAll() { m_pointers.clear(); }
    size_t GetCount() const { return m_pointers.size(); }

private:
    std::deque<void*> m_pointers;
};

// Blocks of one size, for any thread. They are not zeroed; one that was freed comes back after all older free ones.
class CBlockPool
{
public:
    CBlockPool(int chunks, int blocksPerChunk, size_t blockSize, bool pooled); // not pooled: plain blocks of the heap
    virtual ~CBlockPool();

    void* Alloc(); // throws std::bad_alloc
    void Free(void* block);

private:
    bool AddChunk();

    const size_t m_blocksPerChunk;
    const size_t m_blockSize;
    const bool m_isPooled;
    BlockChain* m_chunks = nullptr;
    CLinkList m_free;
    std::mutex m_guard;
};
