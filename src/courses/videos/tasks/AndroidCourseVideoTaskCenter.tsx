import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button } from '../../../ui/widgets';
import { useOpenInFront } from '../useOpenInFront';
import type { CourseVideoScope } from '../videoRequests';
import { TaskCenterPage } from './TaskCenterPage';

/** The way to the course's latest batches. It closes when its host becomes busy. */
export function AndroidCourseVideoTaskCenter(props: CourseVideoScope & { enabled: boolean }) {
  const { accountId, token, communityId, courseId, enabled } = props;
  const scope = { accountId, token, communityId, courseId };
  return (
    <OpaqueRenderScope identity={JSON.stringify([scope, enabled])}>
      <TaskCenterEntry scope={scope} enabled={enabled} />
    </OpaqueRenderScope>
  );
}

function TaskCenterEntry({ scope, enabled }: { scope: CourseVideoScope; enabled: boolean }) {
  const { isOpen, open, close } = useOpenInFront();
  return (
    <>
      <Button title="视频任务中心" variant="light" disabled={!enabled} onPress={open} />
      {isOpen && <TaskCenterPage scope={scope} onClose={close} />}
    </>
  );
}
