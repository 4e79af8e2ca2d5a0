import { Text, View } from 'react-native';

import { moveItem } from '../../../core/lists';
import { Button, ButtonRow, Field, Notice } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { IOSCoursePagedList } from '../videos/IOSCoursePagedList';
import type { ModeProps } from './LibraryBrowser';
import { MAX_TITLE_LENGTH, type PreparedVideoFile } from './preparedVideoFiles';

interface FilePreparationProps extends ModeProps {
  chapters: readonly { id: string; title: string }[];
}

/** The videos on the phone that are meant for a batch, with their titles, their order and their chapter. */
export function FilePreparation({
  state: { files, chapterId },
  actions,
  editable,
  chapters,
}: FilePreparationProps) {
  const { callout } = useTextStyles();
  const replaceWith = (next: PreparedVideoFile[]) => actions.editFiles(files, next);
  const button = (title: string, onPress: () => void, possible = true) => (
    <Button title={title} variant="light" disabled={!editable || !possible} onPress={onPress} />
  );

  function entry(file: PreparedVideoFile, index: number) {
    const position = index + 1;
    return (
      <View>
        <Text style={callout}>{`${position}. ${file.fileName}`}</Text>
        <Field
          aria-label={`批量课时标题 ${position}`}
          value={file.title}
          maxLength={MAX_TITLE_LENGTH}
          editable={editable}
          onChangeText={(title) => actions.retitle(file.fingerprint, title)}
        />
        <ButtonRow>
          {button(`上移视频 ${position}`, () => replaceWith(moveItem(files, index, -1)), index > 0)}
          {button(
            `下移视频 ${position}`,
            () => replaceWith(moveItem(files, index, 1)),
            position < files.length,
          )}
          {button(`移除准备项 ${position}`, () => replaceWith(files.filter((other) => other !== file)))}
        </ButtonRow>
      </View>
    );
  }

  return (
    <>
      {chapters.length === 0 && <Notice>请先添加并保存目标章节，再准备批量导入。</Notice>}
      {chapters.map(({ id, title }) => (
        <View key={id}>
          {button(id === chapterId ? `目标章节 · ${title}` : title, () => actions.edit({ chapterId: id }))}
        </View>
      ))}
      <Notice>
        每批最多200个视频，初选按文件名自然排序，可手动调整。本端沿用单文件2GiB上限，不静默裁剪大文件。
      </Notice>
      <Button title="选择多个本机视频" disabled={!editable || !chapterId} onPress={actions.chooseFiles} />
      <IOSCoursePagedList
        label="待导入文件"
        items={files}
        enabled={editable}
        itemKey={({ fingerprint }) => fingerprint}
        renderItem={entry}
      />
    </>
  );
}
