import { build } from 'esbuild';

/** One script in the syntax of the oldest web view that the app supports. */
export const CARRIED_SCRIPT = {
  bundle: true,
  write: false,
  minify: true,
  format: 'iife',
  target: 'chrome83',
  logLevel: 'error',
} as const;

export async function bundle(contents: string, resolveDir: string): Promise<string> {
  const { outputFiles } = await build({ ...CARRIED_SCRIPT, stdin: { contents, resolveDir } });
  return outputFiles[0]!.text.trim();
}

/** The text of a source file that holds these texts. */
export function generatedConstants(maker: string, values: Record<string, string>): string {
  const lines = Object.entries(values).map(
    ([name, text]) => `export const ${name} = ${JSON.stringify(text)};\n`,
  );
  return `// Made by scripts/${maker}; don't edit.\n${lines.join('')}`;
}
