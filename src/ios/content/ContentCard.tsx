import { StyleSheet, Text } from 'react-native';

import { Pressable } from '../../ui/Pressable';
import { Button, Card, Notice } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import { type ManagedContentRow, managedContentStatus } from './managedContentRows';

interface ContentCardProps {
  row: ManagedContentRow;
  buttonTitle: string;
  disabled: boolean;
  onOpen: () => void;
}

export function ContentCard({ row, buttonTitle, disabled, onOpen }: ContentCardProps) {
  const text = useTextStyles();
  const { title, author, status, pinned, featured, body, paid } = row;
  const facts = [author, managedContentStatus(status), pinned && '已置顶', featured && '精华'];
  return (
    <Card>
      <Pressable
        role="button"
        aria-label={`查看${title}`}
        disabled={disabled}
        onPress={onOpen}
        style={styles.lines}
      >
        <Text style={text.headline}>{title}</Text>
        <Text style={text.footnote}>{facts.filter(Boolean).join(' · ')}</Text>
        <Text numberOfLines={3} style={text.callout}>
          {body || '暂无正文'}
        </Text>
        {paid && <Notice>含付费内容，仅显示公开预览</Notice>}
      </Pressable>
      <Button title={buttonTitle} variant="light" disabled={disabled} onPress={onOpen} />
    </Card>
  );
}

const styles = StyleSheet.create({ lines: { gap: 6 } });
