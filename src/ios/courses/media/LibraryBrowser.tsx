/*
 * Lists one page of the community's videos and lets a ready one be selected. It keeps no state:
 * the page and the selection come from the preparation, and presses go back through its actions,
 * which check again whether they still apply.
 */
import { Text, View } from 'react-native';

import { Button, ButtonRow, Notice } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { PreparationActions, PreparationState } from './createMediaPreparation';

export interface ModeProps {
  state: PreparationState;
  actions: PreparationActions;
  editable: boolean;
}

/** The community's videos, a page at a time. */
export function LibraryBrowser({ state: { page, selectedAsset }, actions, editable }: ModeProps) {
  const { callout, footnote } = useTextStyles();
  // Until a page has been read this counts as page 1, so refreshing asks for the first page and
  // going back is disabled.
  const number = page?.page ?? 1;
  // On page 1 the previous button would want page 0, but exists is false there and disables it.
  // The next button relies on hasMore, as no total is known.
  const read = (title: string, wanted: number, exists = true) => (
    <Button
      title={title}
      variant="light"
      disabled={!editable || !exists}
      onPress={() => actions.readPage(wanted)}
    />
  );
  return (
    <>
      {read('刷新素材库', number)}
      {page?.items.length === 0 && <Notice>当前社群暂无视频素材。</Notice>}
      {page?.items.map((asset) => (
        <View key={asset.id}>
          <Text style={callout}>{`${asset.title} · ${asset.fileName}`}</Text>
          <Text style={footnote}>
            {`${Math.round(asset.durationSeconds)}秒 · ${asset.status === 'ready' ? '已就绪' : '尚不可选择'}`}
          </Text>
          <Button
            title={asset.id === selectedAsset?.id ? '已选为待引用素材' : '选为待引用素材'}
            disabled={!editable || asset.status !== 'ready'}
            onPress={() => actions.select(page, asset)}
          />
        </View>
      ))}
      <ButtonRow>
        {read('上一页素材', number - 1, number > 1)}
        {read('下一页素材', number + 1, page?.hasMore === true)}
      </ButtonRow>
    </>
  );
}
