import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { AndroidActivityDraftEditor } from '../../activities/manage/draft/AndroidActivityDraftEditor';
import { isConfirmed } from '../../core/isConfirmed';
import { parseJsonRecord, recordOf } from '../../core/json';
import { mobileBusinessStatus } from '../../core/messages/mobileErrorMessage';
import { isFilledText } from '../../core/text';
import type { AppScreen } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { AndroidEditorButton, AndroidSemanticText } from '../../ui/pageChrome';
import { Notice, Outcome } from '../../ui/widgets';
import type { LocalPublishDraft } from '../drafts/localPublishDraft';
import type { CreationKind } from './journal/authoringCreationPayload';
import type { AuthoringCreationRecord } from './journal/creationJournal';
import { type AuthoringCreation, isNotPublicYet } from './useAndroidAuthoringCreation';

type Typed = Pick<LocalPublishDraft, 'title' | 'body' | 'startsAt'>;

export function isMadeFrom({ title, body, startsAt }: Typed, record: AuthoringCreationRecord): boolean {
  const made = recordOf(parseJsonRecord(record.body));
  // The next activity of a series may have the same texts. A course has no start.
  const isSameStart = !isFilledText(made.startsAt) || Date.parse(made.startsAt) === Date.parse(startsAt);
  return made.title === title.trim() && made.description === body.trim() && isSameStart;
}

interface RecoveryProps {
  value: AuthoringCreation;
  kind: CreationKind;
  /** The route that shows the panel, which must hear of the draft editor's unsaved input. */
  ownerScreen?: AppScreen;
  /** What the form holds. */
  typed: Typed;
  onOpen: (id: string) => void;
  /** The recorded creation has been put away, here or in another form. `isMade` knows a draft that went into it. */
  onEnd: (isMade: (draft: Typed) => boolean) => void;
  /** Empties the form. */
  onReset: () => void;
}

/** What a member can do about a recorded creation: ask for its result, open it, and go on to the next. */
export function AndroidAuthoringRecoveryActions(props: RecoveryProps) {
  const { value, kind, ownerScreen = 'publish', onOpen } = props;
  const { ready, enabled, busy, message, record, subject, seen, activityEditor } = value;
  const [isEditing, setEditing] = useState(false);
  const latest = useLatest(props);

  // The record may be another form's, and may end there too. Only what it has made leaves this form with it.
  useEffect(() => {
    const { typed, onEnd, onReset } = latest.current;
    const before = seen.last;
    if (!ready || before?.creationRequestKey === record?.creationRequestKey) return;
    seen.last = record;
    if (!before) return;
    const isMade = (draft: Typed) => isMadeFrom(draft, before);
    onEnd(isMade);
    if (isMade(typed)) onReset();
  }, [ready, record, seen, latest]);

  async function startNext(): Promise<void> {
    const question = '原内容不会被删除。确认后清除本机已核对记录，再填写新内容。';
    if (await isConfirmed('开始下一次创建？', question, { text: '继续' })) await value.acknowledge();
  }

  if (message === '' && !record) return null;
  return (
    <View style={styles.panel}>
      {/* What has been created is told elsewhere. */}
      {message !== '' && (subject ? <Notice>{message}</Notice> : <Outcome inPlace>{message}</Outcome>)}
      {record && (
        <AndroidEditorButton
          title="查询原创建结果"
          variant="light"
          disabled={busy || !enabled || isEditing}
          onPress={() => void value.recover()}
        />
      )}
      {subject && (
        <>
          <AndroidSemanticText>
            {`原${kind === 'course' ? '课程' : '活动'}状态：${mobileBusinessStatus(kind, subject.status)}`}
          </AndroidSemanticText>
          {kind === 'activity' && isNotPublicYet(subject.status) ? (
            <Notice>该活动尚未公开，原创建记录和当前状态已保留。</Notice>
          ) : (
            <AndroidEditorButton
              title="打开原内容"
              variant="light"
              disabled={busy}
              onPress={() => onOpen(subject.id)}
            />
          )}
          {activityEditor && (
            <>
              <AndroidSemanticText>继续编辑原活动</AndroidSemanticText>
              <AndroidActivityDraftEditor
                client={activityEditor}
                ownerScreen={ownerScreen}
                onOpenChange={setEditing}
              />
            </>
          )}
          <AndroidEditorButton
            title="开始下一次创建"
            disabled={busy || isEditing}
            onPress={() => void startNext()}
          />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ panel: { gap: 12 } });
