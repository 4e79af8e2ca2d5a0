import { idOf } from '../ids';
import { chance } from './chance';

export interface PlazaEntry {
  submissionId: string;
  subjectType: 'post' | 'activity' | 'course';
  subjectId: string;
  approvedAt: string;
}

interface Subject {
  id: string;
  createdAt: string;
}

/** What communities submitted to the plaza and a reviewer approved. */
export function createPlaza(posts: Subject[], activities: Subject[], courses: Subject[], now: number) {
  const entries = (subjectType: PlazaEntry['subjectType'], subjects: Subject[]): PlazaEntry[] =>
    subjects.map(({ id, createdAt }) => {
      const reviewMs = (0.1 + chance(`review of ${id}`) * 5) * 3_600_000;
      const approvedAt = new Date(Math.min(now - 60_000, Date.parse(createdAt) + reviewMs)).toISOString();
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
