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
	@for program in build/run/bench/*; do echo "== $$program"; \
		case $$program in *_shell) screen="xvfb-run -a env QT_QPA_PLATFORM=xcb";; *) screen="env QT_QPA_PLATFORM=offscreen";; esac; \
		$$screen $$program || exit 1; done

# All that the program can draw, control and ask: on the screen, or as pictures in build/pictures.
gallery: build/run/build.ninja
	cmake --build build/run --target gallery
	@if [ -n "$$DISPLAY$$WAYLAND_DISPLAY" ]; then build/run/bin/gallery; else $(MAKE) --no-print-directory pictures; fi

pictures: build/run/build.ninja
	cmake --build build/run --target gallery
	@QT_QPA_PLATFORM=offscreen QT_LOGGING_RULES='*.warning=false' build/run/bin/gallery tour=build/pictures

# Into PREFIX, by default /usr/local.
install: all
	cmake --install build/run --prefix $(or $(PREFIX),/usr/local)

clean:
	rm -rf build
