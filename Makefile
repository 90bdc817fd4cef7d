# The few commands that one needs. Builds lie in build/: "run" is the program, "test" the same with the sanitizers.

.PHONY: all run test bench gallery pictures install clean
.DEFAULT_GOAL := all

build/run/build.ninja:
	@scripts/install-packages
	cmake -S . -B build/run -G Ninja -DCMAKE_BUILD_TYPE=Release

build/test/build.ninja:
	@scripts/install-packages
	cmake -S . -B build/test -G Ninja -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG=-O1 -DSANITIZE=ON

all: build/run/build.ninja
	cmake --build build/run

test: build/test/build.ninja
	cmake --build build/test
	ctest --test-dir build/test --output-on-failure -j $$(nproc)

run: all
	@scripts/run

bench: all
	cmake --build build/run --target benchmarks
	@for program in build/run/bench/*; do echo "== $$program"; QT_QPA_PLATFORM=offscreen $$program || exit 1; done

clean:
	rm -rf build
