import { onFirstUse } from '../onFirstUse';

interface CommunityRecord {
  id: string;
  communityId: string;
  title: string;
}

/**
 * What communities have of one kind, made when somebody first asks for it: most tests need few kinds. Routes
 * add to `all` and change what is in it.
 */
export function recordsOf<Item extends CommunityRecord>(make: () => Item[]) {
  const made = onFirstUse(make);
  return {
    get all() {
      return made();
    },
    byId: (id: string) => made().find((item) => item.id === id) ?? null,
    titled: (title: string) => made().find((item) => item.title === title)!,
    of: (communityId: string) => made().filter((item) => item.communityId === communityId),
  };
}
