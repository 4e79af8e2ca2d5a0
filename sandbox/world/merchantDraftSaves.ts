import { addToWorld } from '../world';

export interface DraftSave {
  communityId: string;
  /** The draft revision that the save led to. */
  revision: string;
  receipt: {
    expectedDraftRevision: unknown;
    expectedApplicationNo: unknown;
    savedApplicationNo: string;
    savedApplicationRevision: number;
    savedAt: string;
  };
}

declare module '../world' {
  interface World {
    /** The saves of whole applications, by their request id. */
    merchantDraftSaves: Map<string, DraftSave>;
  }
}

addToWorld('merchantDraftSaves', () => new Map());
