/*
 * Shows how far the publication of a course has come and offers the button that fits: publish, or
 * look up an earlier attempt. The panel does the work and keeps the state; this component turns
 * that state and the course's own status into words and buttons.
 */
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { Button, Notice, Outcome } from '../../../ui/widgets';
import { isUnpublishedDraft } from '../managedCourse';
import { createPublisherPanel, type PublisherHost } from './createPublisherPanel';

interface PublisherProps extends PublisherHost {
  accountId: string;
  token: string;
  communityId: string;
}

const PUBLISHED = '课程已发布到社群；这不代表任何付款或交付结算。';

export function AndroidFreeCoursePublisher(props: PublisherProps) {
  const { accountId, token, communityId, baseline, disabled } = props;
  // The panel outlives single drawings, so it reads the course, the lock and the callbacks through
  // this ref and gets the current ones.
  const host = useLatest(props);
  // A new account, token, community or course makes a new panel. A reloaded `baseline` with the
  // same id keeps the one at work.
  const [{ state, busy, message }, panel] = useController(
    () => createPublisherPanel({ accountId, token, communityId, courseId: baseline.id }, () => host.current),
    [accountId, token, communityId, baseline.id],
  );
  // `ready` just means that no attempt is on record, so the course's own status decides then.
  // While checking, pending or failed this is false, and the publish button is shown but disabled.
  const isPublished = state === 'published' || (state === 'ready' && baseline.status === 'published');
  return (
    <>
      {state === 'published' && <Outcome inPlace>{PUBLISHED}</Outcome>}
      {state === 'ready' && isPublished && <Notice>{PUBLISHED}</Notice>}
      {state === 'pending' && <Outcome inPlace>上次发布结果尚未确认。请查询原课程，不要重复发布。</Outcome>}
      {message !== '' && (
        <Outcome inPlace danger>
          {message}
        </Outcome>
      )}
      {(state === 'pending' || state === 'error') && (
        <Button
          title="查询课程发布结果"
          variant="light"
          disabled={busy}
          onPress={() => void panel.restore()}
        />
      )}
      {!isPublished && (
        <Button
          title="发布免费课程"
          disabled={disabled || busy || state !== 'ready' || !isUnpublishedDraft(baseline)}
          onPress={() => void panel.publish()}
        />
      )}
    </>
  );
}
