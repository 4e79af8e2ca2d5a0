import type { World } from '../world';

export interface JoinApplication {
  id: string;
  communityId: string;
  applicantId: string;
  status: 'pending' | 'approved' | 'rejected';
  message: string | null;
  reviewReason: string | null;
  createdAt: string;
  reviewedAt: string | null;
}

/** An application as the member and the community's managers see it. */
export function joinApplicationView(world: World, { applicantId, ...application }: JoinApplication) {
  const applicant = world.accounts.byId(applicantId);
  return {
    ...application,
    applicantNickname: applicant?.nickname ?? '已注销用户',
    applicantNumericId: applicant ? Number(applicant.publicId.slice(3)) : null,
  };
}
