/*
 * Shows a foldable panel in which an author browses library videos or prepares local files, and
 * hosts the sections that register a batch or bind a video. The outer component gives Panel a key
 * made of the context and the course version, so a change of either discards its state. A handover
 * object kept above that key carries the last outcome across. Inside, a lease decides when actions
 * are valid, and a section must obtain a grant from both the preparation and the editor before it
 * works.
 */
import { useEffect, useState } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { textOf } from '../../../core/text';
import { useViewState } from '../../../core/useController';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, ButtonRow, Card, Notice, Outcome } from '../../../ui/widgets';
import type { CourseWriteContext } from '../../uploads/verifyCourseWrite';
import type { EditedCourse } from '../editor/model/courseDraft';
import { IOSCourseVideoBatch } from '../videos/IOSCourseVideoBatch';
import { IOSCourseVideoBinding } from '../videos/IOSCourseVideoBinding';
import type { BeginOperation } from '../videos/useVideoSection';
import { createMediaPreparation } from './createMediaPreparation';
import { FilePreparation } from './FilePreparation';
import { LibraryBrowser } from './LibraryBrowser';

interface PreparationProps {
  context: Required<CourseWriteContext>;
  course: EditedCourse;
  disabled: boolean;
  onBindingBegin?: BeginOperation;
}

/** The outcome of the last operation that had the course read again. It's kept until the panel is unlocked. */
interface Handover {
  outcome: string;
}

/** Browses the community's videos and prepares a batch. Another version of the course begins it anew. */
export function IOSCourseMediaPreparation(props: PreparationProps) {
  // As text, the context is compared by its contents, so a new object with equal fields keeps the
  // handover and the panel.
  const owner = JSON.stringify(props.context);
  // Held here because Panel's own state is lost when its key changes.
  const handover = useScoped([owner], (): Handover => ({ outcome: '' }));
  const key = useOpaqueRenderKey(JSON.stringify([owner, props.course.editVersion]));
  return <Panel key={key} {...props} handover={handover} />;
}

function Panel({
  context,
  course,
  disabled,
  onBindingBegin,
  handover,
}: PreparationProps & { handover: Handover }) {
  // An operation that changes the course takes its own section with it, so the next panel tells how it ended.
  const [inherited, setInherited] = useState(handover.outcome);
  // An inherited outcome opens the new panel at once, since it would otherwise be hidden behind
  // the closed card.
  const [isOpen, setOpen] = useState(inherited !== '');
  const { focused } = useIOSRouteFocus();
  // Made once per mount, which suffices because another version or context mounts a new Panel. The
  // version is turned into text since stored versions are compared with it strictly.
  const [preparation] = useState(() =>
    createMediaPreparation(context, { ...course, editVersion: textOf(course.editVersion) }),
  );
  // Folding the panel, losing focus and being locked by the editor each end the stay and stop what
  // is running.
  const stay = useLease([], { active: isOpen && focused && !disabled, onLeave: preparation.operations.stop });
  // Actions belong to one stay. A callback left over from an earlier one asks that stay's
  // isCurrent and so does nothing.
  const actions = useScoped([stay], () => preparation.during(stay.isCurrent));
  const state = useViewState(preparation);
  const { busy, message } = useViewState(preparation.operations);
  // Returns the stop function that open gives back, which React runs as cleanup before the next
  // stay's actions are opened.
  useEffect(() => actions.open(), [actions]);
  // Runs after inherited has taken its copy, so clearing doesn't remove the text on display. While
  // disabled is true the outcome stays for the panel that follows.
  useEffect(() => {
    if (!disabled) handover.outcome = '';
  }, [handover, disabled]);
  // Sets state during rendering. The emptied text makes the condition false on the next pass, so
  // this can't loop.
  if (inherited && (busy || state.granted)) setInherited('');

  const { mode, files, chapterId, selectedAsset, record, ready, granted } = state;
  const editable = stay.active && !granted && !busy;
  // Returns undefined when the editor refuses. Without an onBindingBegin there is nobody to ask,
  // and the operation goes ahead with an empty release function.
  const askEditor: BeginOperation = (reloadAfter) => {
    const end = onBindingBegin ? onBindingBegin(reloadAfter) : () => {};
    if (!end) return undefined;
    // The outcome is stored before end is called, because ending may have the course read again
    // and this panel replaced. Without reloadAfter the handover is left alone, as this panel stays
    // and the section can tell the outcome itself.
    return (outcome = '') => {
      if (reloadAfter) handover.outcome = outcome;
      end();
    };
  };
  const onBegin = useSteadyCallback((reloadAfter: boolean) => actions.beginOperation(reloadAfter, askEditor));
  // A grant isn't counted in disabled here: the section at work holds it and would otherwise lock
  // itself.
  const section = { context, course, disabled: !stay.active || busy, onBegin };

  return (
    <Card style={stack}>
      <Button
        title={isOpen ? '收起素材准备' : '素材库与批量视频准备'}
        variant="light"
        disabled={disabled || busy || granted}
        onPress={() => focused && !preparation.getSnapshot().granted && setOpen(!isOpen)}
      />
      {isOpen && (
        <>
          <Notice>浏览和保存准备不会绑定或上传。登记批次须另行核对并确认，不会自动发布。</Notice>
          {inherited !== '' && <Outcome>{inherited}</Outcome>}
          {message !== '' && <Outcome>{message}</Outcome>}
          <ButtonRow>
            <Button
              title="查看社群素材库"
              variant="light"
              disabled={!editable}
              onPress={actions.showLibrary}
            />
            <Button
              title="本机批量准备"
              variant="light"
              disabled={!editable}
              onPress={() => actions.edit({ mode: 'files' })}
            />
          </ButtonRow>
          {mode === 'library' ? (
            <LibraryBrowser {...{ state, actions, editable }} />
          ) : (
            <>
              <FilePreparation {...{ state, actions, editable }} chapters={course.chapters} />
              <IOSCourseVideoBatch {...section} files={files} />
            </>
          )}
          {selectedAsset && <Notice>{`已选素材：${selectedAsset.title}。`}</Notice>}
          {mode === 'library' && selectedAsset && (
            <IOSCourseVideoBinding {...section} asset={selectedAsset} />
          )}
          <Button
            title="保存本机准备记录"
            disabled={!editable || !ready || !chapterId || (files.length === 0 && !selectedAsset)}
            onPress={actions.save}
          />
          <Button
            title="恢复本机准备记录"
            variant="light"
            disabled={!editable || !ready || !record}
            onPress={actions.restore}
          />
        </>
      )}
    </Card>
  );
}

const stack = { gap: 8 };
