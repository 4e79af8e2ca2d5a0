// Makes the texts that human verification carries into a web view or a worker:
//   npx tsx scripts/buildVerification.ts
// They stay in the source tree; a test fails when they no longer fit what they are made from.
import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

import { bundle, generatedConstants } from './carriedScripts';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const verification = join(root, 'src/auth/verification');
const compute = join(root, 'src/platform/verificationCompute');
const widgetPackage = dirname(createRequire(import.meta.url).resolve('cap-widget/package.json'));
const ofWidget = (file: string) => readFile(join(widgetPackage, file), 'utf8');

/** Every generated file with its text. */
export async function buildVerification(): Promise<Map<string, string>> {
  const upstream = await ofWidget('cap.min.js');
  const widget = `${await licenceNotice()}\n${await bundle(await adaptedWidget(upstream), verification)}`;
  return new Map([
    [
      join(verification, 'capLegacyWidget.generated.ts'),
      constants({
        CAP_LEGACY_WIDGET_SOURCE: widget,
        CAP_LEGACY_WIDGET_SHA256: sha256(widget),
        CAP_LEGACY_WIDGET_UPSTREAM_SHA256: sha256(upstream),
      }),
    ],
    [
      join(verification, 'verificationPage.generated.ts'),
      constants({ VERIFICATION_PAGE_SCRIPT: await bundle("import './verificationPage.web'", verification) }),
    ],
    [
      join(compute, 'solverWorker.generated.ts'),
      constants({ SOLVER_WORKER_SCRIPT: await bundle("import './solverWorker.web'", compute) }),
    ],
  ]);
}

async function adaptedWidget(upstream: string): Promise<string> {
  // The worker is a text inside the widget's script.
  const withWorker = replaceOnce(
    upstream,
    /(?<=new Blob\(\[)'(?:[^'\\]|\\.)*'(?=\],\{type:"application\/javascript"\}\))/g,
    JSON.stringify(await adaptedWorker()),
  );
  const withSolver = replaceOnce(
    withWorker,
    /new Worker\(\w+\)/g,
    (worker) => `(window.CAP_CUSTOM_POW_SOLVER?new PageSolver:${worker})`,
  );
  // Unless these two names are its own, the widget is bundled as a Node module.
  const script = `((module, exports) => {\n${withSolver}\n})();`;
  return `import { PageSolver } from './pageSolver.web';\n${script}`;
}

/** Without WebAssembly the published worker waits for the browser's digest at each number: 16 times slower. */
async function adaptedWorker(): Promise<string> {
  const worker = replaceOnce(
    await ofWidget('src/worker.js'),
    /const solveFallback = .*?\n {2}};\n/gs,
    'const solveFallback = ({ salt, target }) =>' +
      ' self.postMessage({ found: true, nonce: solveProofOfWork(salt, target) });\n',
  );
  return bundle(`import { solveProofOfWork } from './proofOfWork';\n${worker}`, compute);
}

function replaceOnce(text: string, what: RegExp, by: string | ((match: string) => string)): string {
  const found = text.match(what) ?? [];
  if (found.length !== 1) throw new Error(`The widget has ${found.length} matches of ${what}, not one.`);
  return text.replace(what, typeof by === 'string' ? () => by : by);
}

async function licenceNotice(): Promise<string> {
  const { name, version } = JSON.parse(await ofWidget('package.json')) as { name: string; version: string };
  const changes =
    'Changed for this app: older syntax, a fallback solver of its own, and a solver outside the page.';
  return `/*!\n${name} ${version}\n${(await ofWidget('LICENSE')).trim()}\n\n${changes}\n*/`;
}

const constants = (values: Record<string, string>) => generatedConstants('buildVerification.ts', values);

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

async function writeFiles(): Promise<void> {
  for (const [file, text] of await buildVerification()) await writeFile(file, text);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) void writeFiles();
