/*
 * Draws the merchant application page around an editor object that holds the draft and does the
 * work. The outer component ties one workspace to one account, community and token; the inner one
 * connects the editor to the screen's life and to navigation. Reading starts at once, but the form
 * is drawn only when screen capture protection is confirmed. Leaving the foreground is passed on
 * to the editor, which then clears the sensitive entries.
 */
import { useEffect, useState } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useViewState } from '../../../core/useController';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { AndroidEditorButton, AndroidFlatSection } from '../../../ui/pageChrome';
import { Notice, Outcome, TextLine } from '../../../ui/widgets';
import {
  type MerchantApplicationPorts,
  merchantApplicationPorts,
} from '../../files/merchantApplicationPorts';
import { androidMerchantApplicationWritesEnabled } from '../application/createMerchantApplicationClient';
import { PROFILE_GROUP } from '../application/merchantFields';
import { ApplicationForm } from './ApplicationForm';
import { createApplicationEditor, UPLOADED } from './createApplicationEditor';
import { useCaptureProtection } from './useCaptureProtection';

export interface AndroidMerchantApplicationEditorProps {
  accountId: string;
  communityId: string;
  token: string;
  onClose: () => void;
  /** In place of this phone's own. */
  ports?: MerchantApplicationPorts;
  /** In place of the release's switch for writes. */
  enabled?: boolean;
}

export function AndroidMerchantApplicationEditor(props: AndroidMerchantApplicationEditorProps) {
  // A new account, community or token gives a new key, so React drops the old workspace with its
  // draft. The token goes through the hook because a React key must not show it.
  const key = useOpaqueRenderKey(JSON.stringify([props.accountId, props.communityId, props.token]));
  return <MerchantApplicationWorkspace key={key} {...props} />;
}

function MerchantApplicationWorkspace(props: AndroidMerchantApplicationEditorProps) {
  const { accountId, communityId, token, ports, enabled, onClose } = props;
  const protection = useCaptureProtection(`merchant-${communityId}`);
  // The function itself is passed, so React calls it for the first render and the same editor
  // lasts until the unmount.
  const [editor] = useState(createApplicationEditor);
  const { snapshot, busy, dirty, pending, message, isOutcome } = useViewState(editor);
  const [tab, setTab] = useState(PROFILE_GROUP);

  const { isCurrent } = useLease([], { onLeave: editor.leaveForeground });
  // Runs ahead of the early returns below, so the application is read while protection is still
  // being set up. A changed dependency cleans up the earlier entry before entering again.
  useEffect(() => {
    const scope = { accountId, communityId, token, enabled, isCurrent };
    return editor.enter({ ports: ports ?? merchantApplicationPorts(scope), isCurrent });
  }, [editor, accountId, communityId, token, enabled, ports, isCurrent]);

  // Without the form there is no button that closes it, so an unsettled record must not bar the other ways out.
  const isProtected = protection === 'confirmed';
  // A running request blocks leaving in any case, an unsettled record only while the form can be
  // seen.
  useAndroidPendingChanges('merchant', dirty, editor.discard, busy || (pending && isProtected));

  if (protection === 'refused') return <Notice danger>系统隐私保护未启动，暂不能填写敏感资料</Notice>;
  if (!isProtected) return <Notice danger>{message || '正在开启资料隐私保护…'}</Notice>;

  // With ports given, their switch counts and the enabled prop is ignored. Only null or undefined
  // falls back to the release's switch, so an explicit false stays off.
  const writesOn = (ports ? ports.enabled : enabled) ?? androidMerchantApplicationWritesEnabled;
  // Reading is open to others, but the form needs the community's owner with an approved identity.
  const mayApply = snapshot?.owner && snapshot.kycApproved;
  // The form is longer than a phone: at its head, the outcome of a save would be out of sight.
  const outcome = mayApply && isOutcome ? message : '';
  // An outcome is handed to the form and any other message stands at the head, so the same
  // sentence is not shown twice.
  return (
    <AndroidFlatSection>
      <TextLine kind="title">商户申请资料</TextLine>
      <Notice>
        敏感资料只在本次页面内使用；切到后台或关闭页面会清除。服务器不回显证件原文，修改安全资料时需重新填写完整内容。
      </Notice>
      {!writesOn && <Notice>申请提交暂未开放。可先查看填写项；不会上传材料、保存到服务器或开通收款。</Notice>}
      {message !== outcome && <Outcome inPlace={message === UPLOADED}>{message}</Outcome>}
      {busy && <TextLine kind="hint">正在处理，请稍候…</TextLine>}
      {snapshot && (
        <TextLine>{`当前微信申请：${snapshot.journey.application?.label ?? '尚未发起'}`}</TextLine>
      )}
      {snapshot && !mayApply && <Notice danger>需当前社群主使用本人已通过的主体实名认证办理。</Notice>}
      <AndroidEditorButton
        title="重新查询原申请"
        variant="light"
        disabled={busy}
        onPress={() => void editor.reread()}
      />
      {mayApply && (
        <ApplicationForm
          {...{ editor, snapshot, busy, dirty, writesOn, tab, outcome }}
          canSend={writesOn && !busy && !pending}
          onSelectTab={setTab}
        />
      )}
      <AndroidEditorButton
        title="返回办理进度"
        variant="light"
        disabled={busy}
        onPress={() => void editor.close(onClose)}
      />
    </AndroidFlatSection>
  );
}
