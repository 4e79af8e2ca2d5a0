import { addToWorld } from '../world';

/** A keyed request to join, with the answer that it got then. */
export interface JoinOperation {
  accountId: string;
  communityId: string;
  requestKey: string;
  action: 'join' | 'application';
  command: string;
  completedAt: string;
  result: unknown;
}

declare module '../world' {
  interface World {
    joinOperations: JoinOperation[];
  }
}

addToWorld('joinOperations', () => []);
