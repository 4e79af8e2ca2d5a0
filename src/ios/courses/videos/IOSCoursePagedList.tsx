import { Fragment, type ReactNode, useState } from 'react';
import { Text, View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { Button, ButtonRow } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';

const PAGE_SIZE = 10;

interface PagedListProps<Item> {
  items: readonly Item[];
  /** The list's name in its caption and on its buttons. */
  label: string;
  enabled: boolean;
  itemKey: (item: Item) => string;
  /** The index counts through the whole list. */
  renderItem: (item: Item, index: number) => ReactNode;
}

/** Any list, ten entries at a time. One that shrinks shows the last page that it still has. */
export function IOSCoursePagedList<Item>({
  items,
  label,
  enabled,
  itemKey,
  renderItem,
}: PagedListProps<Item>) {
  const texts = useTextStyles();
  const [requested, setRequested] = useState(0);
  const lastPage = Math.max(0, Math.ceil(items.length / PAGE_SIZE) - 1);
  const page = Math.min(requested, lastPage);
  const start = page * PAGE_SIZE;
  const shown = items.slice(start, start + PAGE_SIZE);
  const drawn = useLease([items, page], { active: enabled, followsForeground: false });

  const turnTo = (wanted: number, title: string) => (
    <Button
      title={title + label}
      variant="light"
      disabled={!enabled || wanted < 0 || wanted > lastPage}
      onPress={() => drawn.isCurrent() && setRequested(wanted)}
    />
  );

  if (items.length === 0) return null;
  return (
    <View style={list}>
      <Text style={texts.footnote}>{`${label} ${start + 1}–${start + shown.length} / ${items.length}`}</Text>
      {shown.map((item, index) => (
        <Fragment key={itemKey(item)}>{renderItem(item, start + index)}</Fragment>
      ))}
      {lastPage > 0 && (
        <ButtonRow>
          {turnTo(page - 1, '上一页')}
          {turnTo(page + 1, '下一页')}
        </ButtonRow>
      )}
    </View>
  );
}

const list = { gap: 8, marginVertical: 8 };
