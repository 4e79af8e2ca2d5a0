// `npm test`: every check, side by side where that helps. Only what failed shows its output,
// but for lines that begin with 'Figure: '.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

/**
 * The name is printed with the result, and the words of the command line are matched against it.
 */
interface Check {
  name: string;
  command: string[];
  /** Where Vitest writes its counts; any other check counts as one. */
  report?: string;
}

/**
 * With a report these are numbers of tests; without one, either of them is 1 and the other 0.
 */
interface Count {
  passed: number;
  failed: number;
}

/**
 * Holds for each check by itself, not for the whole run.
 */
const LIMIT_MINUTES = 15;
/**
 * Each run has a folder of its own, so that two runs at once don't read each other's reports. It
 * is removed synchronously, since an exit handler can't wait for anything.
 */
const reports = mkdtempSync(path.join(tmpdir(), 'zentrova-check-'));
process.on('exit', () => rmSync(reports, { recursive: true, force: true }));

/**
 * The name may differ from the project: 'android runs' begins with the same word as 'android
 * bundle', so `npm test android` takes both.
 */
function tests(project: string, name = project): Check {
  const report = path.join(reports, `${project}.json`);
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${report}`];
  return {
    name,
    command: ['vitest', 'run', '--project', project, ...reporters],
    report,
  };
}

/** Lanes run side by side, the checks of a lane one after the other. */
const lanes: Check[][] = [
  [
    { name: 'types of the phone', command: ['tsc', '-p', 'tsconfig.json'] },
    { name: 'types of the browser', command: ['tsc', '-p', 'tsconfig.web.json'] },
    { name: 'types of tests and tools', command: ['tsc', '-p', 'tsconfig.node.json'] },
    { name: 'lint', command: ['oxlint', '--type-aware'] },
    { name: 'format', command: ['oxfmt', '--check'] },
    { name: 'android bundle', command: ['tsx', 'scripts/checkAndroidBundle.ts'] },
    tests('android', 'android runs'),
  ],
  [tests('unit'), tests('screens'), tests('journeys')],
];

/**
 * Holds the children that haven't closed yet, for the signal handlers in main to end.
 */
const running = new Set<ChildProcess>();

/** With all that it started itself. */
function end(child: ChildProcess): void {
  // Elsewhere run starts the child detached, as the leader of its own process group. The negative
  // number addresses that whole group, so what npx has started ends too.
  if (process.platform === 'win32') child.kill();
  else process.kill(-child.pid!, 'SIGKILL');
}

/**
 * A failed check resolves as well, with its failures in the count, so the rest of its lane and the
 * other lanes go on.
 */
function run({ name, command, report }: Check): Promise<Count> {
  const started = Date.now();
  const child = spawn('npx', ['--no-install', ...command], {
    detached: process.platform !== 'win32',
    shell: process.platform === 'win32',
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  running.add(child);
  let output = '';
  child.stdout.on('data', (text: Buffer) => (output += text.toString()));
  child.stderr.on('data', (text: Buffer) => (output += text.toString()));
  const limit = setTimeout(() => {
    // Added to the output, which is shown because a killed child has no exit code 0 and so counts
    // as failed.
    output += `\nStill running after ${LIMIT_MINUTES} minutes, so it was ended.`;
    end(child);
  }, LIMIT_MINUTES * 60_000);

  return new Promise((resolve) => {
    // 'close' comes after both streams have ended, so the output is complete here; at 'exit' its
    // last part could still be on the way.
    child.on('close', (code) => {
      clearTimeout(limit);
      running.delete(child);
      const count = counted(code === 0, report);
      const seconds = ((Date.now() - started) / 1000).toFixed(1);
      const size = report && count.passed ? `, ${count.passed} passed` : '';
      console.log(`${count.failed ? '✗' : '✓'} ${name} (${seconds} s${size})`);
      for (const [, figure] of output.matchAll(/^Figure: (.+)/gm)) console.log(`  ${figure}`);
      // Lines of more than 300 characters are cut there, so that minified code in an error doesn't
      // flood the terminal.
      if (count.failed) console.log(`\n${output.trim().replace(/^(.{300}).+/gm, '$1…')}\n`);
      resolve(count);
    });
  });
}

/** A failure that no single test stands for, such as a file that doesn't load, counts as one. */
function counted(succeeded: boolean, report?: string): Count {
  const count = { passed: 0, failed: 0 };
  if (!report) count[succeeded ? 'passed' : 'failed'] = 1;
  else {
    // If the report is missing or can't be parsed, both counts stay 0 and the line below turns
    // that into one failure.
    try {
      const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
      count.passed = numPassedTests;
      count.failed = numFailedTests;
    } catch {
      succeeded = false;
    }
    // A number from the report stands: 3 failed stay 3. With 40 passed, none failed and a bad exit
    // code, the result is 40 passed and 1 failed. A run without any tests fails too.
    if (!succeeded || count.passed + count.failed === 0) count.failed ||= 1;
  }
  return count;
}

async function main() {
  const wanted = process.argv.slice(2);
  const names = lanes.flat().map(({ name }) => name);
  // 'types' stands for all whose names begin with it.
  const means = (word: string, name: string) => `${name} `.startsWith(`${word} `);
  // The added space makes only whole words match: 'types' takes the three type checks, 'type'
  // takes nothing.
  const unknown = wanted.find((word) => !names.some((name) => means(word, name)));
  if (unknown) {
    console.error(`There is no check '${unknown}'; take one of: ${names.join(', ')}.`);
    process.exitCode = 1;
    return;
  }
  // Detached groups don't get the terminal's Ctrl+C, so without this they would outlive the run.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => {
      running.forEach(end);
      process.exit(130);
    });
  }

  const counts = await Promise.all(
    lanes.map(async (lane) => {
      const done: Count[] = [];
      for (const check of lane)
        if (!wanted.length || wanted.some((word) => means(word, check.name))) done.push(await run(check));
      return done;
    }),
  );
  const sum = (kind: keyof Count) => counts.flat().reduce((total, count) => total + count[kind], 0);
  console.log(`${sum('passed')} passed, ${sum('failed')} failed`);
  process.exitCode = sum('failed') ? 1 : 0;
}

void main();
