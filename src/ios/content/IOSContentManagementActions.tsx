import { SightMark } from '../../ui/SightMark';
import { Button, Field, Notice, Outcome, SpacedButton } from '../../ui/widgets';
import {
  availableContentActions,
  contentActionLabel,
  contentManagementWritesEnabled,
} from './contentActionRules';
import { type IOSContentManagementActionsProps, useContentActions } from './useContentActions';

export function IOSContentManagementActions(props: IOSContentManagementActionsProps) {
  const panel = useContentActions(props);
  const { pending, chosen, journalError, failure } = panel;
  const writes = contentManagementWritesEnabled();
  const actions = availableContentActions(props.scope.kind, props.row);
  const light = { variant: 'light', disabled: panel.busy || !panel.ready } as const;
  return (
    <>
      {!writes && <Notice>内容修改尚未开放，可继续审阅与查询原操作。</Notice>}
      {journalError !== '' && <Notice danger>{journalError}</Notice>}
      {failure !== '' && <Outcome danger>{failure}</Outcome>}
      {pending && (
        <>
          <Notice>
            此内容有待核对的原操作。查询只读取当前状态，不会重新提交；状态相同不代表原请求已确认。
          </Notice>
          <Button title="查询原内容操作" {...light} onPress={panel.query} />
        </>
      )}
      {writes && !pending && actions.length > 0 && (
        <>
          <SpacedButton title="更多管理操作" {...light} onPress={panel.toggleMenu} />
          {panel.menuOpen &&
            actions.map((action) => (
              <SpacedButton
                key={action}
                title={contentActionLabel(action)}
                {...light}
                onPress={() => panel.choose(action)}
              />
            ))}
          {chosen && (
            <>
              <SightMark cue={chosen} />
              <Field
                aria-label="内容管理操作原因"
                placeholder="填写2至500字操作原因"
                multiline
                maxLength={500}
                value={panel.reason}
                onChangeText={panel.typeReason}
              />
              <Button
                title={`确认${contentActionLabel(chosen)}`}
                disabled={panel.busy}
                onPress={() => panel.confirm(chosen)}
              />
            </>
          )}
        </>
      )}
    </>
  );
}
