import type { BuildModes, ShutPaths } from './ports';

type OpenPaths = readonly string[] | 'all';

// The setting belongs to the build, so it outlives the modules, which a crash test loads anew for each life.
const build: typeof globalThis & { openedPaths?: { paths: OpenPaths; modes: Partial<BuildModes> } } =
  globalThis;

export const shutPaths: ShutPaths = {
  isOpen(flag) {
    const paths = build.openedPaths?.paths ?? [];
    return paths === 'all' || paths.includes(flag);
  },
  modes: () => ({ platform: 'android', ...build.openedPaths?.modes }),
};

/** Opens the flags of these names and shuts all others. `setOpenPaths([])` is the build as it's shipped. */
export function setOpenPaths(paths: OpenPaths, modes: Partial<BuildModes> = {}): void {
  build.openedPaths = { paths, modes };
}

/** What a released iOS build would say of itself. */
export const IOS_RELEASE: BuildModes = {
  platform: 'ios',
  appEnvironment: 'production',
  diamondMode: 'production',
  walletMode: 'production',
};
