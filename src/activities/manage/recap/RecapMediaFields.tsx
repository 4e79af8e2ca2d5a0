import { memo } from 'react';

import { changedAt, moveItem } from '../../../core/lists';
import { AndroidAuthoringField } from '../../../ui/pageChrome';
import { Button, ButtonRow, Card, ChoiceRow } from '../../../ui/widgets';
import { RECAP_LIMITS, type RecapMediaItem } from './recapPayload';
import type { EditRecap } from './useRecapEditor';

export const MEDIA_LABELS = { image: '图片', video: '视频' };

const ADDRESS = { autoCapitalize: 'none', autoCorrect: false, inputMode: 'url' } as const;

interface RecapMediaFieldsProps {
  item: RecapMediaItem;
  index: number;
  count: number;
  disabled: boolean;
  edit: EditRecap;
}

/** One picture or video. It isn't drawn again for a key that is pressed elsewhere in the recap. */
export const RecapMediaFields = memo(function RecapMediaFields(props: RecapMediaFieldsProps) {
  const { item, index, count, disabled, edit } = props;
  const number = index + 1;
  const set = (change: Partial<RecapMediaItem> | null) =>
    edit(({ media }) => ({ media: changedAt(media, index, change) }));
  const moveUp = () => edit(({ media }) => ({ media: moveItem(media, index, -1) }));

  return (
    <Card>
      <ChoiceRow
        role="button"
        choices={(['image', 'video'] as const).map((value) => ({ value, label: MEDIA_LABELS[value] }))}
        selected={item.type}
        disabled={disabled}
        onSelect={(type) => set({ type })}
      />
      <AndroidAuthoringField
        {...ADDRESS}
        label={`媒体地址${number}`}
        value={item.url}
        editable={!disabled}
        onChangeText={(url) => set({ url })}
      />
      <AndroidAuthoringField
        {...ADDRESS}
        label={`封面地址${number}`}
        value={item.posterUrl}
        editable={!disabled}
        onChangeText={(posterUrl) => set({ posterUrl })}
      />
      <AndroidAuthoringField
        label={`媒体说明${number}`}
        maxLength={RECAP_LIMITS.caption}
        value={item.caption}
        editable={!disabled}
        onChangeText={(caption) => set({ caption })}
      />
      <ButtonRow>
        <Button
          title={`上移媒体${number}`}
          variant="light"
          disabled={disabled || index === 0}
          onPress={moveUp}
        />
        <Button
          key={count}
          title={`移除媒体${number}`}
          variant="light"
          disabled={disabled}
          onPress={() => set(null)}
        />
      </ButtonRow>
    </Card>
  );
});
