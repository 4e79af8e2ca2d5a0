// Stands in for one of the widget's workers, in the verification page. The build puts it into the widget,
// which then solves its puzzles through the app where the page offers that.

interface Puzzle {
  salt: string;
  target: string;
}

type AppSolver = (salt: string, target: string) => Promise<number>;

export class PageSolver extends EventTarget {
  postMessage({ salt, target }: Puzzle): void {
    const solve = (window as unknown as { CAP_CUSTOM_POW_SOLVER: AppSolver }).CAP_CUSTOM_POW_SOLVER;
    solve(salt, target).then(
      (nonce) => this.answer({ found: true, nonce }),
      (error: Error) => this.answer({ found: false, error: error.message }),
    );
  }

  terminate(): void {}

  private answer(data: object): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}
