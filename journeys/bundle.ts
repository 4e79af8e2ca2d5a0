import path from 'node:path';

import { build } from 'esbuild';

import type { AppPages } from '../sandbox/pages';

const bundled = new Map<string, Promise<string>>();

/** A page of this folder, with all that it imports, as one script for the browser. Each is bundled once. */
export function bundlePage(file: string): Promise<string> {
  const script = bundled.get(file) ?? bundle(file);
  bundled.set(file, script);
  return script;
}

async function bundle(file: string): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [path.join(import.meta.dirname, file)],
    bundle: true,
    minify: true,
    write: false,
    jsx: 'automatic',
    alias: { 'react-native': 'react-native-web' },
    resolveExtensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.js'],
    loader: { '.png': 'dataurl', '.html': 'dataurl', '.js': 'jsx' },
    define: { __DEV__: 'false', 'process.env.NODE_ENV': '"production"', 'process.env': '{}' },
  });
  return outputFiles[0]!.text.replaceAll('</script', '<\\/script');
}

/** The same in place of the app, for a server. */
export async function bundledApp(file: string): Promise<AppPages> {
  const html = `<!doctype html><meta charset="utf-8"><body><script>${await bundlePage(file)}</script>`;
  return { answer: (_, response) => void response.end(html) };
}
