/** Says what is being waited for and shows that it goes on: in seconds at a terminal, in dots elsewhere. */
export async function showProgress<Result>(what: string, work: Promise<Result>): Promise<Result> {
  const { stdout } = process;
  const started = Date.now();
  const seconds = () => `${Math.round((Date.now() - started) / 1000)} s`;
  stdout.write(`${what} `);
  const ticks = setInterval(() => stdout.write(stdout.isTTY ? `\r${what} ${seconds()}` : '.'), 1000);
  try {
    return await work;
  } finally {
    clearInterval(ticks);
    stdout.write(stdout.isTTY ? `\r${what} ${seconds()}\n` : ` ${seconds()}\n`);
  }
}
