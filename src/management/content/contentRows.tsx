import { ScrollView, StyleSheet } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { Button, Notice, RecordCard, RecordLine, Row } from '../../ui/widgets';
import {
  CONTENT_STATUS_LABELS,
  type ManagedContentItem,
  type ManagedContentKind,
} from './managedContentPage';
import type { ManagedContentJourney } from './useManagedContentJourney';

interface ContentRowsOptions {
  journey: ManagedContentJourney;
  kind: ManagedContentKind;
  onKind: (kind: ManagedContentKind) => void;
  onSelect: (id: string) => void;
  onReports: () => void;
}

const KINDS = [
  { value: 'posts', title: '全部帖子' },
  { value: 'comments', title: '全部评论' },
] as const;

const byline = ({ author, status }: ManagedContentItem) => `${author} · ${CONTENT_STATUS_LABELS[status]}`;

/** A plain function, so that each record becomes a row of the virtual list. */
export function contentRows({ journey, kind, onKind, onSelect, onReports }: ContentRowsOptions) {
  const { items, total, loading, error } = journey;
  return (
    <>
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.strip}
      >
        {KINDS.map(({ value, title }) => (
          <Button
            key={value}
            title={value === kind ? `当前 · ${title}` : title}
            variant="light"
            onPress={() => onKind(value)}
          />
        ))}
        <Button title="举报审核" variant="light" disabled={!journey.ready} onPress={onReports} />
      </ScrollView>
      <Notice>目前可查看内容、编辑帖子和处理举报，其他管理操作暂未开放。</Notice>
      <AndroidListStatus
        {...{ loading, error, total }}
        count={items.length}
        name="内容"
        unit="条"
        emptyMessage="暂无内容记录"
        onRetry={journey.refresh}
      />
      {items.map((item) => (
        <Row
          key={item.id}
          title={item.title || '未命名内容'}
          meta={`${byline(item)}${item.pinned ? ' · 置顶' : ''}${item.featured ? ' · 精华' : ''}`}
          onPress={() => onSelect(item.id)}
        />
      ))}
    </>
  );
}

export function ContentDetail({ item, onEdit }: { item: ManagedContentItem; onEdit?: () => void }) {
  return (
    <RecordCard title={item.title} footnote={`${byline(item)} · ${androidDateTime(item.createdAt)}`}>
      <RecordLine selectable>{item.body}</RecordLine>
      {onEdit && (
        <Button title={item.status === 'draft' ? '编辑与发布草稿' : '编辑原内容'} onPress={onEdit} />
      )}
    </RecordCard>
  );
}

const styles = StyleSheet.create({ strip: { gap: 8, paddingBottom: 8 } });
