#include "machines/spin/odds.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <exception>
#include <thread>

namespace {

constexpr std::int64_t blockSpins = 1 << 16;

struct Tally {
    std::int64_t spins = 0, hits = 0, freeSpins = 0, jackpots = 0;
    double won = 0, wonSquared = 0, largest = 0, experience = 0;

    void add(const GameWin& win) {
        ++spins;
        hits += win.totalBets > 0;
        freeSpins += win.freeSpins;
        jackpots += win.jackpot;
        experience += win.experience;
        won += win.totalBets;
        wonSquared += win.totalBets * win.totalBets;
        largest = std::max(largest, win.totalBets);
    }

    void add(const Tally& other) {
        spins += other.spins;
        hits += other.hits;
        freeSpins += other.freeSpins;
        jackpots += other.jackpots;
        experience += other.experience;
        won += other.won;
        wonSquared += other.wonSquared;
        largest = std::max(largest, other.largest);
    }
};

struct Block {
    std::uint64_t seed;
    std::int64_t spins;
    Tally tally;
    std::exception_ptr error;
};

std::vector<Block> divide(std::int64_t spins, std::uint64_t seed) {
    std::vector<Block> blocks;
    Random seeds(seed);
    for (; spins > 0; spins -= blockSpins)
        blocks.push_back({seeds.next(), std::min(spins, blockSpins), {}, {}});
    return blocks;
}

void play(Block& block, const GamePlayer& playGame) {
    Random random(block.seed);
    for (std::int64_t i = 0; i < block.spins; ++i) block.tally.add(playGame(random));
}

// Takes blocks until none is left or one has failed anywhere.
void work(std::vector<Block>& blocks, std::atomic<std::size_t>& next,
          const std::function<GamePlayer()>& newPlayer) {
    for (std::size_t i; (i = next++) < blocks.size();) try {
            play(blocks[i], newPlayer());
        } catch (...) {
            blocks[i].error = std::current_exception();
            next = blocks.size();
        }
}

void playAll(std::vector<Block>& blocks, const std::function<GamePlayer()>& newPlayer, int threads) {
    if (threads <= 0) threads = static_cast<int>(std::thread::hardware_concurrency());
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> workers;
    for (int i = 0; i < std::max(threads, 1); ++i)
        workers.emplace_back([&] { work(blocks, next, newPlayer); });
}

Odds summary(const Tally& all) {
    if (all.spins == 0) return {};
    const auto spins = static_cast<double>(all.spins);
    const double mean = all.won / spins;
    const double variance = std::max(all.wonSquared / spins - mean * mean, 0.0);
    return {all.spins,
            mean,
            std::sqrt(variance / spins),
            double(all.hits) / spins,
            double(all.freeSpins) / spins,
            all.largest,
            double(all.jackpots) / spins,
            all.experience / spins};
}

}  // namespace

Odds measureOdds(const std::function<GamePlayer()>& newPlayer, std::int64_t spins, std::uint64_t seed,
                 int threads) {
    std::vector<Block> blocks = divide(spins, seed);
    playAll(blocks, newPlayer, threads);
    Tally all;
    for (const Block& block : blocks) {
        if (block.error) std::rethrow_exception(block.error);
        all.add(block.tally);
    }
    return summary(all);
}
