import { isRecord } from '../../core/json';
import { isFilledText } from '../../core/text';
import { publicBadgesOf } from './publicBadges';
import { PublicBadgeStrip } from './PublicBadgeStrip';

export interface ContentCertificationProps {
  /** A post, an activity or a course, as the server sent it. */
  subject: unknown;
  kind: 'post' | 'activity' | 'course';
  communityName?: string;
}

const labels = {
  post: { publisher: '本图文作者', community: '本图文所属社群' },
  activity: { publisher: '本活动主办者', community: '本活动所属社群' },
  course: { publisher: '本课程讲师', community: '本课程所属社群' },
};

function publisherOf(subject: Record<string, unknown>, kind: ContentCertificationProps['kind']) {
  if (kind === 'activity') return { id: subject.organizerUserId };
  if (kind === 'course') return { id: subject.ownerUserId, name: subject.ownerNickname };
  return isRecord(subject.author) ? { id: subject.author.id, name: subject.author.nickname } : {};
}

/** The badges of one piece of content, under the names of its publisher and its community. */
export function ContentCertification({ subject, kind, communityName }: ContentCertificationProps) {
  if (!isRecord(subject) || !isFilledText(subject.communityId)) return null;
  const { id, name } = publisherOf(subject, kind);
  if (!isFilledText(id)) return null;
  return (
    <PublicBadgeStrip
      badges={publicBadgesOf(subject)}
      publisher={isFilledText(name) ? name : labels[kind].publisher}
      community={isFilledText(communityName) ? communityName : labels[kind].community}
    />
  );
}
