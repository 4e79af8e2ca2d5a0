import { nativeModules } from '../../platform/nativeModules';
import type { NativeModules } from '../../platform/ports';

/** The phone's own solver, off the UI thread. Not every build has it. */
export interface VerificationSolver {
  /** Answers a non-negative safe integer. */
  solve(sessionKey: string, requestId: number, salt: string, target: string): Promise<unknown>;
  /** Stops all that was started under the key. */
  cancel(sessionKey: string): void;
}

export function findVerificationSolver(modules: NativeModules = nativeModules): VerificationSolver | null {
  const module = modules.find('ZtvVerificationCompute');
  return typeof module?.solve === 'function' && typeof module.cancel === 'function'
    ? (module as unknown as VerificationSolver)
    : null;
}
