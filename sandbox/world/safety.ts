import { addToWorld, type World } from '../world';

/** One member's wish not to meet another. */
export interface Block {
  byId: string;
  userId: string;
  blockedAt: string;
}

export interface Report {
  id: string;
  reporterUserId: string;
  targetType: string;
  targetId: string;
  reason: string;
  detail: string;
  status: 'submitted' | 'reviewing' | 'resolved' | 'rejected';
  createdAt: string;
}

/** Neither sees what the other writes, whoever blocked whom. */
export function hasBlockBetween(world: World, one: string, other: string): boolean {
  return world.blocks.some(
    ({ byId, userId }) => (byId === one && userId === other) || (byId === other && userId === one),
  );
}

declare module '../world' {
  interface World {
    blocks: Block[];
    reports: Report[];
  }
}

addToWorld('blocks', () => []);
addToWorld('reports', () => []);
