#include "modules/shieldcrt/BlockPool.h"

#include "modules/shieldcrt/Verify.h"

#include <cstdlib>
#include <utility>

static constexpr char SourceName[] = "shieldcrt/src/collection/coll";

BlockChain* BlockChain::Create(BlockChain** chain, size_t count, size_t size)
{
    void* memory = std::malloc(sizeof(BlockChain) + count * size);
    if (!memory)
        return nullptr;
    return *chain = new (memory) BlockChain { *chain };
}

void BlockChain::FreeChain(BlockChain* block)
{
    while (block)
        std::free(std::exchange(block, block->older));
}

void* CLinkList::RemoveHead()
{
    void* head = m_pointers.front();
    m_pointers.pop_front();
    return head;
}

CBlockPool::CBlockPool(int chunks, int blocksPerChunk, size_t blockSize, bool pooled)
    : m_blocksPerChunk(static_cast<size_t>(std::max(blocksPerChunk, 1))), m_blockSize(blockSize), m_isPooled(pooled)
{
    for (int chunk = 0; pooled && chunk < chunks; ++chunk)
        AddChunk();
}

CBlockPool::~CBlockPool()
{
    m_free.RemoveAll();
    BlockChain::FreeChain(m_chunks);
}

void* CBlockPool::Alloc()
{
    if (!m_isPooled)
        return ::operator new(m_blockSize);
    const std::lock_guard lock(m_guard);
    if (m_free.GetCount() == 0 && !AddChunk())
        throw std::bad_alloc();
    return m_free.RemoveHead();
}

void CBlockPool::Free(void* block)
{
    if (!m_isPooled)
        return ::operator delete(block);
    const std::lock_guard lock(m_guard);
    m_free.AddTail(block);
}

bool CBlockPool::AddChunk()
{
    BlockChain* chunk = BlockChain::Create(&m_chunks, m_blocksPerChunk, m_blockSize);
    CLIBVERIFY(chunk, "pBlock!=NULL");
    for (size_t block = 0; chunk && block < m_blocksPerChunk; ++block)
        m_free.AddTail(chunk->GetRoom() + block * m_blockSize);
    return chunk != nullptr;
}
