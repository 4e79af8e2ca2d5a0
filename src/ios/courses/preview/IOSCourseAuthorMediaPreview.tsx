import { lazy, Suspense } from 'react';

import { Notice } from '../../../ui/widgets';
import type { PreviewSubject } from './createMediaPreview';

const MediaPreview = lazy(async () => ({ default: (await import('./MediaPreview')).MediaPreview }));

/** A read-only look at one saved video, audio or file lesson. The players' code loads with the first one. */
export function IOSCourseAuthorMediaPreview({ context, lessonId, expected }: PreviewSubject) {
  return (
    <Suspense fallback={<Notice>正在打开课件预览…</Notice>}>
      <MediaPreview {...{ context, lessonId, expected }} />
    </Suspense>
  );
}
