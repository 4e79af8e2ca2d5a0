/*
 * Lists the private files of a post and takes a download from the button through a confirmation
 * and the attachment reader to the browser. The post's data is read first, and data that cannot be
 * read shows a notice instead of the list. A failure that concerns access hides the files and asks
 * the surrounding page, if it offers this, to check the post again.
 */
import { useContext, useState } from 'react';
import { Text, View } from 'react-native';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useOperation } from '../../core/currentness/useOperation';
import { useScoped } from '../../core/currentness/useScoped';
import { isOneOf } from '../../core/json';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { fieldsOf } from '../../core/request/apiError';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { dialogs } from '../../platform/dialogs';
import { links } from '../../platform/links';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Notice, Outcome, SectionTitle } from '../../ui/widgets';
import { createPaidAttachmentReader, PaidAttachmentAccessError } from './createPaidAttachmentReader';
import { type PaidAttachment, type PaidAttachments, readPaidAttachments } from './paidAttachments';
import { AndroidPaidPostReadContext } from './paidPostReadContext';

export interface AndroidPaidPostAttachmentsProps {
  accountId: string;
  token: string;
  /** As the server sent it. */
  post: unknown;
}

/**
 * Has a sentence for each status other than 'ready'; only a ready file gets a button.
 */
const NOT_READY = { pending: '附件正在处理，暂不可下载。', rejected: '附件未通过检查，暂不可下载。' };

/**
 * Separates lost access from failures such as a broken connection, after which the files stay
 * listed and can be tried again.
 */
const isAccessFailure = (failure: unknown) =>
  failure instanceof PaidAttachmentAccessError || isOneOf([401, 403, 404], fieldsOf(failure).status);

async function isDownloadConfirmed({ fileName }: PaidAttachment): Promise<boolean> {
  const choice = await dialogs.show({
    title: '下载私有附件',
    message: `${fileName}\n将重新检查查看权限，再通过系统浏览器下载。保存后的文件不会随退出账号或退款自动删除，请勿转发。`,
    dismissible: false,
    buttons: [{ text: '取消', style: 'cancel' }, { text: '确认下载' }],
  });
  // The answer is the position of the pressed button, 0 for cancelling and 1 for confirming, so
  // the order of the buttons matters.
  return choice === 1;
}

/** The files of an unlocked post. */
export function AndroidPaidPostAttachments({ accountId, token, post }: AndroidPaidPostAttachmentsProps) {
  // The hooks for downloading live in AttachmentList, because this component returns early for
  // unreadable data and for a post without files.
  let paid: PaidAttachments | null;
  try {
    paid = readPaidAttachments(post);
  } catch {
    return <Notice danger>附件资料暂时无法确认，请刷新内容后重试。</Notice>;
  }
  if (!paid?.attachments.length) return null;
  // The identity covers the account, the token and all attachment data, so it changes as soon as
  // one of them does.
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, token, paid])}>
      <AttachmentList token={token} paid={paid} />
    </OpaqueRenderScope>
  );
}

function AttachmentList({ token, paid }: { token: string; paid: PaidAttachments }) {
  const styles = useStyles();
  const read = useContext(AndroidPaidPostReadContext);
  // Nothing in this component sets it back to false; only a newly mounted list starts with its
  // files shown again.
  const [hasLostAccess, setLostAccess] = useState(false);
  const { isCurrent, busy, asking, message, askAndRun } = useOperation([], {
    sentenceFor: (failure) => mobileErrorMessage(failure, '附件下载准备失败'),
    onLeave: (left) => left.message,
  });
  const reader = useScoped([isCurrent], () =>
    createPaidAttachmentReader({
      ...paid,
      token,
      isCurrent,
      request: apiRequest,
      onSessionExpired: notifySessionExpiredFromExternal,
      openExternal: (url) => links.open(url),
    }),
  );

  const download = (file: PaidAttachment) =>
    askAndRun(
      () => isDownloadConfirmed(file),
      async (running) => {
        try {
          await reader.download(file, running.signal);
        } catch (failure) {
          // A failure from a run that is no longer current must neither hide the files now shown
          // nor start another check of the post.
          if (running.isCurrent() && isAccessFailure(failure)) {
            setLostAccess(true);
            // Without a surrounding context nothing is revalidated, but the files are hidden all
            // the same.
            read?.revalidate();
          }
          // The failure has to go on to useOperation, which words it through sentenceFor.
          // Swallowed here, it would be followed by the sentence about an opened browser.
          throw failure;
        }
        return '已打开浏览器，请在浏览器中查看下载结果。再次下载会重新确认权限。';
      },
    );

  // Buttons are disabled while the question is open as well as during the download, so a second
  // file cannot be started in between. Sizes are divided by 1024 and keep one decimal: 1536 bytes
  // appear as 1.5 KB.
  return (
    <View>
      <SectionTitle>私有附件</SectionTitle>
      {message !== '' && <Outcome danger={hasLostAccess}>{message}</Outcome>}
      {hasLostAccess ? (
        <Notice>查看权限尚未确认，请刷新正文后重试。</Notice>
      ) : (
        paid.attachments.map((file) => (
          <View key={file.id}>
            <Text style={styles.file}>{`${file.fileName} · ${(file.byteSize / 1024).toFixed(1)} KB`}</Text>
            {file.status === 'ready' ? (
              <Button
                title={`下载 ${file.fileName}`}
                variant="light"
                disabled={busy || asking}
                onPress={() => void download(file)}
              />
            ) : (
              <Notice>{NOT_READY[file.status]}</Notice>
            )}
          </View>
        ))
      )}
      {busy && <Notice>正在准备附件…</Notice>}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  file: { ...socialTypography.label, color: palette.text, marginTop: 14 },
}));
