# The few commands that one needs. Builds lie in build/: "run" is the program, "test" and "race" the same with the sanitizers.

.PHONY: all run launcher test race bench gallery pictures format lint install clean
.DEFAULT_GOAL := all

build/run/build.ninja:
	@scripts/install-packages
	cmake -S . -B build/run -G Ninja -DCMAKE_BUILD_TYPE=Release

build/test/build.ninja:
	@scripts/install-packages
	cmake -S . -B build/test -G Ninja -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG=-O1 -DSANITIZE=ON

build/race/build.ninja:
	@scripts/install-packages
	cmake -S . -B build/race -G Ninja -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG=-O1 -DSANITIZE=thread

# ROOM=data/fxt narrows "test", "race" and "bench" to one room and those inside it. The build is asked for their programs.
room = $(subst /,_,$(ROOM:/=))
programs_in = $(or $(shell ninja -C $(1) build.ninja >&2; ninja -C $(1) -t targets all | grep -oP '^$(2)$(room:%=_%)(_\w+)?(?=: )' | sort -u),\
	$(error There is nothing in $(2)/$(ROOM)))

all: build/run/build.ninja
	cmake --build build/run --target deliverables

# "race" looks for lost locks, with the thread sanitizer.
test race: %: build/%/build.ninja
	cmake --build build/$@ $(if $(ROOM),--target $(call programs_in,build/$@,tests))
	ctest --test-dir build/$@ --output-on-failure -j $$(nproc) $(if $(ROOM),-R '^tests_$(room)[._]')

run: all
	@scripts/run

# The way of a member: the local services, the quote host and the launcher.
launcher: all
	@scripts/run launcher

# The shell's bench starts the terminal itself, on virtual screens of its own. What has missed a limit is measured once more: a loss
# stays, chance doesn't.
bench: $(if $(filter-out data data/shell,$(ROOM)),build/run/build.ninja,all)
	cmake --build build/run --target $(call programs_in,build/run,bench)
	@export QT_QPA_PLATFORM=offscreen; missed=; \
		for program in $(addprefix build/run/bench/,$(call programs_in,build/run,bench)); do echo "== $$program"; \
		$$program || { [ $$? = 1 ] && echo "== $$program, once more" && $$program; } || missed="$$missed $$program"; done; \
		[ -z "$$missed" ] || { echo "Over a limit:$$missed"; exit 1; }

# All that the program can draw, control and ask: on the screen, or as pictures in build/pictures.
# ROOM=qzvframe shows another deliverable.
shown = gallery$(ROOM:%=_%)
gallery: build/run/build.ninja
	cmake --build build/run --target $(shown)
	@if [ -n "$$DISPLAY$$WAYLAND_DISPLAY" ]; then build/run/bin/$(shown); else $(MAKE) --no-print-directory pictures; fi

pictures: build/run/build.ninja
	cmake --build build/run --target $(shown)
	@QT_QPA_PLATFORM=offscreen QT_LOGGING_RULES='*.warning=false' build/run/bin/$(shown) tour=build/pictures

format:
	@scripts/install-packages
	scripts/format

lint: build/run/build.ninja
	ninja -C build/run build.ninja
	scripts/lint build/run $(ROOM)

# Into PREFIX, by default /usr/local; as root where the user may not write. Root's list of files would stop the user's next time.
install: all
	@umask 022; into="$$DESTDIR$(or $(PREFIX),/usr/local)"; mkdir -p "$$into" 2>/dev/null; rm -f build/run/install_manifest.txt; \
		$$([ -w "$$into" ] || echo sudo env DESTDIR="$$DESTDIR") cmake --install build/run --prefix $(or $(PREFIX),/usr/local)

# Not what the user has made in the program that "make run" starts.
clean:
	@[ ! -d build ] || { find build ! -type d ! -path 'build/run/bin/T000[12]/*' ! -path 'build/run/bin/vipdoc/sz/lday/sz39[347]*' -delete; find build -type d -empty -delete; }
