import type { solveProofOfWork } from './proofOfWork';
import { SOLVER_WORKER_SCRIPT } from './solverWorker.generated';

interface Puzzle {
  salt: string;
  target: string;
  /** The first number that no worker has taken yet. */
  next: number;
  resolve: (solution: number) => void;
  reject: (reason: Error) => void;
}

interface Session {
  puzzles: Set<Puzzle>;
  workers: Worker[];
  idle: Worker[];
}

const MAX_WORKERS = 4;
/** Numbers that a worker tries in one go: some milliseconds, so that it soon helps with the next puzzle. */
const SHARE = 16_384;

const sessions = new Map<string, Session>();

/** The browser phone's `ZtvVerificationCompute`: all workers of a session share its oldest puzzle. */
export const verificationCompute = {
  solve(sessionKey: string, _requestId: number, salt: string, target: string): Promise<number> {
    const session = sessions.get(sessionKey) ?? openSession(sessionKey);
    return new Promise((resolve, reject) => {
      session.puzzles.add({ salt, target, next: 0, resolve, reject });
      for (const worker of session.idle.splice(0)) work(session, worker);
    });
  },

  cancel(sessionKey: string): void {
    const session = sessions.get(sessionKey);
    sessions.delete(sessionKey);
    session?.workers.forEach((worker) => worker.terminate());
    session?.puzzles.forEach(({ reject }) => reject(new Error('The verification has ended.')));
  },
};

function openSession(key: string): Session {
  const url = URL.createObjectURL(new Blob([SOLVER_WORKER_SCRIPT], { type: 'text/javascript' }));
  const count = Math.min(navigator.hardwareConcurrency, MAX_WORKERS);
  const workers = Array.from({ length: count }, () => new Worker(url));
  URL.revokeObjectURL(url);
  const session = { puzzles: new Set<Puzzle>(), workers, idle: [...workers] };
  sessions.set(key, session);
  return session;
}

function work(session: Session, worker: Worker): void {
  const [puzzle] = session.puzzles;
  if (!puzzle) {
    session.idle.push(worker);
    return;
  }
  const { salt, target, next } = puzzle;
  puzzle.next += SHARE;
  worker.onmessage = ({ data: solution }: MessageEvent<number | null>) => {
    if (solution !== null && session.puzzles.delete(puzzle)) puzzle.resolve(solution);
    work(session, worker);
  };
  worker.postMessage([salt, target, next, next + SHARE] satisfies Parameters<typeof solveProofOfWork>);
}
