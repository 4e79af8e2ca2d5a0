/** Marks a set or map that the app keeps for as long as it runs. In Node each test begins with it empty. */
export const untilRestart = <Memory extends { clear(): void }>(memory: Memory): Memory => memory;
