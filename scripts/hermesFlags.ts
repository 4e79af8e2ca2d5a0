/** How a release is compiled. The first two are Gradle's own. */
export const HERMES_FLAGS = [
  '-O',
  '-output-source-map',
  // A named function needs a header four times as long: a seventh of the bytecode. The source map has the names.
  '-fstrip-function-names',
  // Copies of small functions in their callers came to another 0.2 MB.
  '-Xinline-max-size=1',
];

/** The app's `build.gradle`, with these flags in its `react` block. */
export function withHermesFlags(gradle: string): string {
  const block = /^react \{\n( {4}hermesFlags = .*\n)?/m;
  if (!block.test(gradle)) throw new Error("The app's build.gradle has no block for React Native.");
  return gradle.replace(block, `react {\n    hermesFlags = ${JSON.stringify(HERMES_FLAGS)}\n`);
}
