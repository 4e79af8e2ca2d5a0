import { memo } from 'react';
import { View } from 'react-native';

import { useViewState } from '../../../core/useController';
import { Button, ButtonRow, Notice, Outcome } from '../../../ui/widgets';
import type { ItemUpload } from './createItemUploads';

interface UploadProps {
  upload: ItemUpload;
  /** The form is at work, with this item or another. */
  disabled: boolean;
}

/** The controls of one video in a registered batch. */
export function AndroidBatchVideoUpload({ upload, disabled }: UploadProps) {
  const { running, message, percent } = useViewState(upload);
  return (
    <View>
      {message !== '' && <Outcome inPlace>{message}</Outcome>}
      {percent !== null && <Notice>文件上传 {percent}%（上传完成后仍需等待处理）</Notice>}
      <Actions upload={upload} disabled={disabled || running} />
      {running && <Button title="取消当前传输" variant="light" onPress={upload.cancel} />}
    </View>
  );
}

const Actions = memo(function Actions({ upload, disabled }: UploadProps) {
  return (
    <>
      <Button title="选择原视频上传" variant="light" disabled={disabled} onPress={upload.start} />
      <ButtonRow>
        <Button title="查询原视频任务" variant="light" disabled={disabled} onPress={upload.query} />
        <Button title="刷新视频处理状态" variant="light" disabled={disabled} onPress={upload.synchronize} />
      </ButtonRow>
    </>
  );
});
