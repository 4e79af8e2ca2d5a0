import { useScoped } from '../../core/currentness/useScoped';
import { androidPublishNotice, mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { useSteadyCallback } from '../../navigation/useSteadyCallback';
import { ChoiceRow, Outcome, Screen } from '../../ui/widgets';
import { KIND_LABELS } from '../actions/AndroidAuthoringPreview';
import { ActivitySection } from '../creation/ActivitySection';
import { CourseSection } from '../creation/course/CourseSection';
import { useQuickCreation } from '../creation/useQuickCreation';
import { AndroidNoticeComposer } from '../notice/AndroidNoticeComposer';
import { PostRecordPanel } from '../post/PostRecordPanel';
import { PostSection } from '../post/PostSection';
import { type PublishFormProps, usePublishForm } from './usePublishForm';
import { usePublishModes } from './usePublishModes';

const MODE_LABELS = { ...KIND_LABELS, notice: '通知' };

export function PublishScreenForm(props: PublishFormProps) {
  const { accountId, communityId, token, onRefreshAccess } = props;
  const form = usePublishForm(props);
  const quick = useQuickCreation(form);
  const { mode, modes, selectMode } = usePublishModes(form, quick);
  const onSelect = useSteadyCallback(selectMode);
  // The modes and the rights to them change with the access context alone.
  const modeBar = useScoped([props.access, mode], () => {
    const choices = modes.map((value) => {
      const label = MODE_LABELS[value];
      return {
        value,
        label,
        ...(!form.may(value) && { obstacle: '未授权', spokenLabel: `${label}，未授权` }),
      };
    });

    return <ChoiceRow choices={choices} selected={mode} onSelect={onSelect} />;
  });
  return (
    <Screen androidCompact androidScrollKey={mode}>
      {modeBar}
      {form.message !== '' && <Outcome>{androidPublishNotice(mobileUserCopy(form.message))}</Outcome>}
      {mode === 'post' && <PostRecordPanel form={form} />}
      {mode === 'notice' && <AndroidNoticeComposer {...{ accountId, communityId, token, onRefreshAccess }} />}
      {mode === 'post' && form.may(mode) && <PostSection form={form} />}
      {mode === 'activity' && form.may(mode) && <ActivitySection form={form} quick={quick} />}
      {mode === 'course' && form.may(mode) && <CourseSection form={form} quick={quick} />}
    </Screen>
  );
}
