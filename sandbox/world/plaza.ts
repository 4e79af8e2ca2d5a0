import { idOf } from '../ids';
import { chance } from './chance';

export interface PlazaEntry {
  submissionId: string;
  subjectType: 'post' | 'activity' | 'course';
  subjectId: string;
  approvedAt: string;
}

const REVIEW_MS = 3_600_000;

interface Subject {
  id: string;
  createdAt: string;
}

/** What communities submitted to the plaza and a reviewer approved. */
export function createPlaza(posts: Subject[], activities: Subject[], courses: Subject[], now: number) {
  const entries = (subjectType: PlazaEntry['subjectType'], subjects: Subject[]): PlazaEntry[] =>
    subjects.map(({ id, createdAt }) => {
      const age = now - Date.parse(createdAt);
      const waited = chance(`review of ${id}`) * Math.min(age, REVIEW_MS);
      const approvedAt = new Date(now - age + waited).toISOString();
      return { submissionId: idOf(`submission of ${id}`), subjectType, subjectId: id, approvedAt };
    });
  const shown = posts.filter(({ id }) => chance(`submitted ${id}`) < 0.85);
  return {
    /** Newest first. */
    all: [...entries('post', shown), ...entries('activity', activities), ...entries('course', courses)].sort(
      (a, b) => b.approvedAt.localeCompare(a.approvedAt),
    ),
  };
}
