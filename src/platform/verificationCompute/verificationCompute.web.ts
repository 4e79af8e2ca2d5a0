import { SOLVER_WORKER_SCRIPT } from './solverWorker.generated';

interface Session {
  workers: Worker[];
  idle: Worker[];
  stopped: ((reason: Error) => void)[];
}

const sessions = new Map<string, Session>();

/** The browser phone's `ZtvVerificationCompute`: solves in workers, each session in its own. */
export const verificationCompute = {
  solve(sessionKey: string, _requestId: number, salt: string, target: string): Promise<number> {
    const session = sessions.get(sessionKey) ?? { workers: [], idle: [], stopped: [] };
    sessions.set(sessionKey, session);
    const worker = session.idle.pop() ?? startWorker(session);
    return new Promise((resolve, reject) => {
      session.stopped.push(reject);
      worker.onmessage = ({ data }: MessageEvent<number>) => {
        session.idle.push(worker);
        resolve(data);
      };
      worker.onerror = () => reject(new Error('The solver failed.'));
      worker.postMessage({ salt, target });
    });
  },

  cancel(sessionKey: string): void {
    const session = sessions.get(sessionKey);
    sessions.delete(sessionKey);
    session?.workers.forEach((worker) => worker.terminate());
    session?.stopped.forEach((reject) => reject(new Error('The verification has ended.')));
  },
};

function startWorker(session: Session): Worker {
  const url = URL.createObjectURL(new Blob([SOLVER_WORKER_SCRIPT], { type: 'text/javascript' }));
  const worker = new Worker(url);
  URL.revokeObjectURL(url);
  session.workers.push(worker);
  return worker;
}
