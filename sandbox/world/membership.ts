/*
 * Records the decision on a request to join a community and presents such requests to the app. A
 * review changes the application in place, adds the applicant to the community if approved, and
 * then announces the result. The view looks the applicant up each time, so it shows the current
 * nickname.
 */
import { createEvent } from '../events';
import { addToWorld, type World } from '../world';
import { earlierApplications } from './earlierApplications';
import type { Verdict } from './later';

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

export const joinApplicationSubmitted = createEvent<JoinApplication>();
export const joinApplicationReviewed = createEvent<JoinApplication>();

/**
 * Call it once for an application: an approval adds a member without looking for an existing
 * entry.
 */
export function reviewJoinApplication(
  world: World,
  application: JoinApplication,
  verdict: Verdict,
  reason: string | null,
): void {
  application.status = verdict;
  application.reviewReason = reason;
  application.reviewedAt = world.timestamp();
  if (verdict === 'approved') {
    const community = world.communities.byId(application.communityId);
    community?.members.push({ accountId: application.applicantId, role: 'member', capabilities: [] });
  }
  // Emitted last, so that listeners find the decision recorded and the new member in the list.
  joinApplicationReviewed.emit(application, world);
}

/** An application as the member and the community's managers see it. */
export function joinApplicationView(world: World, { applicantId, ...application }: JoinApplication) {
  // The account may be gone; the view then has a substitute nickname and a null number.
  const applicant = world.accounts.byId(applicantId);
  return {
    ...application,
    applicantNickname: applicant?.nickname ?? '已注销用户',
    applicantNumericId: applicant ? Number(applicant.publicId.slice(3)) : null,
  };
}

declare module '../world' {
  interface World {
    joinApplications: JoinApplication[];
  }
}

addToWorld('joinApplications', earlierApplications);
