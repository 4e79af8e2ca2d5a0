import { memo } from 'react';

import { AndroidFlatSection } from '../../../ui/pageChrome';
import { Button } from '../../../ui/widgets';
import { AndroidBatchVideoUpload } from '../transfer/AndroidBatchVideoUpload';
import type { ItemUpload } from '../transfer/createItemUploads';
import { VideoTitle } from '../VideoPage';
import type { VideoBatchRow } from './batchSelection';
import type { BatchForm } from './createBatchForm';

interface RowProps {
  form: BatchForm;
  index: number;
  fileName: string;
  target: string;
  disabled: boolean;
  /** Given while the file is only chosen, and can still be changed. */
  row?: VideoBatchRow;
  /** Given once the batch is registered. */
  upload?: ItemUpload | null;
}

export const BatchFileRow = memo(function BatchFileRow(props: RowProps) {
  const { form, index, fileName, target, disabled, row, upload } = props;
  return (
    <AndroidFlatSection testID="video-batch-row">
      <VideoTitle>
        {index + 1}. {fileName}
      </VideoTitle>
      <Button
        title={`文件${index + 1}：${target}`}
        variant="light"
        disabled={disabled || !row}
        onPress={() => form.chooseFor(index)}
      />
      {upload && <AndroidBatchVideoUpload upload={upload} disabled={disabled} />}
      {row && (
        <Button
          title={`移除文件${index + 1}`}
          variant="light"
          disabled={disabled}
          onPress={() => form.remove(row)}
        />
      )}
    </AndroidFlatSection>
  );
});
