import { Text, View } from 'react-native';

import { Button, ButtonRow, Card, Notice, SpacedButton } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { type DocumentItem, isFinal, isUnderWay } from './documentItem';
import type { DocumentVisibility } from './transferDocument';
import type { DocumentAttachments } from './useIOSDocumentAttachments';

interface PanelProps {
  documents: DocumentAttachments;
  disabled?: boolean;
  visibility?: DocumentVisibility;
}

const WORDS = {
  preview: {
    intro: '文档作为公开预览附件，请勿上传付费正文或私密材料。',
    noun: '文档',
    retry: '重试上传',
    idSuffix: '',
  },
  paid: {
    intro: '付费附件仅供解锁后读取；上传前核对服务端资格，不会转为公开附件。',
    noun: '付费附件',
    retry: '重试付费附件',
    idSuffix: '-paid',
  },
};

function statusOf({ stage, progress, message }: DocumentItem): string {
  if (stage === 'uploading') return `上传中 ${progress}%`;
  return stage === 'verifying' ? '正在安全检测…' : message || '已选择，等待上传';
}

/** The documents of one visibility, each with its state and its buttons. */
export function IOSDocumentAttachments({ documents, disabled = false, visibility = 'preview' }: PanelProps) {
  const text = useTextStyles();
  const { items, picking, full, message } = documents;
  const { intro, noun, retry, idSuffix } = WORDS[visibility];

  function action(item: DocumentItem) {
    const { key, attachmentId, stage } = item;
    if (isFinal(item)) return null;
    if (isUnderWay(item)) {
      return (
        <Button title="取消上传" variant="light" disabled={disabled} onPress={() => documents.cancel(key)} />
      );
    }
    const transfer = stage === 'selected' ? `上传${noun}` : retry;
    const title = attachmentId ? `重新校验${noun}` : transfer;
    return <Button title={title} disabled={disabled} onPress={() => documents.upload(key)} />;
  }

  return (
    <View testID={`ios-document-attachments${idSuffix}`}>
      <Text style={text.footnote}>
        {`${intro}支持 PDF、DOCX、XLSX、PPTX、ZIP、TXT；单个不超过 50 MiB，图片与文档合计最多 9 个。`}
      </Text>
      <SpacedButton
        title={picking ? '正在选择文档…' : `添加${noun}`}
        variant="light"
        testID={`document-pick${idSuffix}`}
        disabled={disabled || picking || full}
        onPress={() => documents.pick(visibility)}
      />
      {message !== '' && documents.messageVisibility === visibility && <Notice>{message}</Notice>}
      {items
        .filter((item) => item.visibility === visibility)
        .map((item) => (
          <Card key={item.key} testID={item.key}>
            <Text numberOfLines={2} style={text.body}>
              {item.fileName}
            </Text>
            <Text aria-live="polite" style={text.footnote}>
              {`${(item.byteSize / 1024 / 1024).toFixed(2)} MiB · ${statusOf(item)}`}
            </Text>
            <ButtonRow>
              {action(item)}
              <Button
                title={`移除${noun}`}
                variant="light"
                disabled={disabled}
                onPress={() => documents.remove(item.key)}
              />
            </ButtonRow>
          </Card>
        ))}
    </View>
  );
}
