// Runs in a worker of its own: scripts/buildVerification.ts turns this file into the worker's text.
import { solveProofOfWork } from './proofOfWork';

onmessage = ({ data }: MessageEvent<Parameters<typeof solveProofOfWork>>) =>
  postMessage(solveProofOfWork(...data));
