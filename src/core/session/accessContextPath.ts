/** Where the server says what the member may do: in this community, or in one that it chooses. */
export function accessContextPath(communityId?: string | null): string {
  const query = communityId ? `?communityId=${encodeURIComponent(communityId)}` : '';
  return `/account/access-context${query}`;
}
