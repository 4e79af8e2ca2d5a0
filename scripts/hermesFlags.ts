/**
 * How a release is compiled: Gradle's own two flags, and no names for functions. A named function needs a
 * header four times as long, which came to a seventh of the bytecode; the source map has the names.
 */
export const HERMES_FLAGS = ['-O', '-output-source-map', '-fstrip-function-names'];

/** The app's `build.gradle`, with these flags in its `react` block. */
export function withHermesFlags(gradle: string): string {
  const block = /^react \{\n( {4}hermesFlags = .*\n)?/m;
  if (!block.test(gradle)) throw new Error("The app's build.gradle has no block for React Native.");
  return gradle.replace(block, `react {\n    hermesFlags = ${JSON.stringify(HERMES_FLAGS)}\n`);
}
