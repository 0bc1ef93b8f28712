# Programs that people and the build run; each takes the smallest library that serves it.
game_program(spin-odds tools/spin_odds.cpp spin)
