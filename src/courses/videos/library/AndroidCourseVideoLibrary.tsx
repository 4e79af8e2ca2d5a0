import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button } from '../../../ui/widgets';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import { useAndroidCourseBindingSession } from '../binding/useAndroidCourseBindingSession';
import { useOpenInFront } from '../useOpenInFront';
import { OpenLibrary } from './OpenLibrary';

interface LibraryProps {
  context: CourseMediaContext;
  disabled?: boolean;
}

/** The community's videos. Inside a binding session, the chosen one can be bound to the lesson. */
export function AndroidCourseVideoLibrary({ context, disabled = false }: LibraryProps) {
  const session = useAndroidCourseBindingSession();
  if (context.kind !== 'video') return null;
  return (
    <OpaqueRenderScope identity={JSON.stringify([context, disabled, session?.identity])}>
      <LibraryEntry context={context} disabled={disabled} />
    </OpaqueRenderScope>
  );
}

function LibraryEntry({ context, disabled }: LibraryProps) {
  const { isOpen, open, close } = useOpenInFront();
  if (isOpen) return <OpenLibrary context={context} onClose={close} />;
  return <Button title="从素材库选择视频" variant="light" disabled={disabled} onPress={open} />;
}
