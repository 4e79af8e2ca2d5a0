interface CommunityRecord {
  id: string;
  communityId: string;
  title: string;
}

/** The records that communities have of one kind. Routes add to `all` and change what is in it. */
export function recordsOf<Item extends CommunityRecord>(all: Item[]) {
  return {
    all,
    byId: (id: string) => all.find((item) => item.id === id) ?? null,
    titled: (title: string) => all.find((item) => item.title === title)!,
    of: (communityId: string) => all.filter((item) => item.communityId === communityId),
  };
}
