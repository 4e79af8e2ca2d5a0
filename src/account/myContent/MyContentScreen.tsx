import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { readEntries } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { useReading } from '../../core/useReading';
import type { Navigate } from '../../navigation/routes';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, ChoiceRow, choicesOf, Empty, Header, Notice, Screen } from '../../ui/widgets';
import { type OwnPost, POST_STATUSES, readCommunityNames, readOwnPost } from './ownPost';
import { OwnPostCard } from './OwnPostCard';

export interface MyContentScreenProps {
  token: string;
  navigate: Navigate;
}

const TABS = choicesOf({ all: '全部', ...POST_STATUSES });

/** The member's own posts. Tabs and figures go by those that have been loaded. */
export function MyContentAndroid({ token, navigate }: MyContentScreenProps) {
  const [tab, setTab] = useState('all');
  const list = usePagedList<OwnPost>({
    scopeKey: `account:${token}:posts`,
    identify: ({ id }) => id,
    // A merge would put what is new behind the last row.
    replaceOnRefresh: true,
    retainOnRefreshError: true,
    loadPage: async (page, pageSize, signal) =>
      readEntries(await apiRequest(withPageParams('/posts', page, pageSize), { signal }, token), readOwnPost),
  });
  const communities = useReading([token], {
    read: async (signal) =>
      readCommunityNames(await apiRequest(withPageParams('/me/communities/page', 1, 50), { signal }, token)),
    failure: '社群名称加载失败',
  });

  const { items, total, loading, refreshError: error } = list;
  const shown = list.visibleItems.filter(({ status }) => tab === 'all' || status === tab);
  const countOf = (wanted: string) => items.filter(({ status }) => status === wanted).length;
  return (
    <Screen virtualized {...pagedScreenProps(list)}>
      <Header
        eyebrow="MY CONTENT"
        title="我的内容"
        action={<Button title="发布" onPress={() => navigate('publish')} />}
      />
      {communities.error !== '' && <Notice>{communities.error}</Notice>}
      {error !== '' && <Notice danger>{error}</Notice>}
      <Notice>{`共 ${total} 条 · 当前加载 ${items.length} 条 · 当前显示 ${shown.length} 条 · 每批 10 条`}</Notice>
      <Card style={layout.figures}>
        <Figure label="全部" count={total} />
        <Figure label="已发布" count={countOf('published')} />
        <Figure label="草稿" count={countOf('draft')} />
      </Card>
      <ChoiceRow choices={TABS} selected={tab} onSelect={setTab} />
      {!loading && shown.length === 0 && <Empty>当前分类暂无内容，可从一段真实经验开始沉淀。</Empty>}
      {shown.map((post) => (
        <OwnPostCard
          key={post.id}
          post={post}
          communityName={communities.value?.find(({ id }) => id === post.communityId)?.name}
          navigate={navigate}
        />
      ))}
    </Screen>
  );
}

export { MyContentAndroid as MyContentScreen };

function Figure({ label, count }: { label: string; count: number }) {
  const styles = useRecordStyles();
  return (
    <View accessible style={layout.figure}>
      <Text style={styles.title}>{count}</Text>
      <Text style={styles.meta}>{label}</Text>
    </View>
  );
}

const layout = StyleSheet.create({
  figures: { flexDirection: 'row' },
  figure: { flex: 1, alignItems: 'center' },
});
