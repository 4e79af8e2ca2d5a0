import { StyleSheet, View } from 'react-native';

import { useIOSPanelBack } from '../../ui/ios/routeContext';
import { Button, ChoiceRow, Empty, Field, Header, Notice, Screen, SpacedButton } from '../../ui/widgets';
import { ContentCard } from './ContentCard';
import { ContentReview } from './ContentReview';
import { managedContentStatus, STATUSES_OF } from './managedContentRows';
import { allOf, useContentRecords } from './useContentRecords';

export interface IOSCommunityContentRecordsProps {
  token: string;
  communityId: string;
  onExit: () => void;
}

const KINDS = [
  { value: 'posts', label: '社群图文' },
  { value: 'comments', label: '社群评论' },
] as const;

export function IOSCommunityContentRecords({ token, communityId, onExit }: IOSCommunityContentRecordsProps) {
  const records = useContentRecords(token, communityId);
  const { filter, setFilter, list, shown, denied, observed, isVisible, isWaiting, openRow } = records;
  const { loaded, loading, error } = list;
  const isPosts = filter.kind === 'posts';
  const back = openRow ? records.close : onExit;
  useIOSPanelBack(back);
  const statuses = STATUSES_OF[filter.kind].map((value) => ({ value, label: managedContentStatus(value) }));

  const controls = (
    <>
      <Header
        eyebrow="社群内容"
        title="社群图文与评论"
        action={<Button title="返回举报队列" variant="light" onPress={back} />}
      />
      <Notice>分页查看当前社群图文与评论；管理操作在内容详情中确认，不会自动提交。</Notice>
      {observed !== '' && <Notice>{observed}</Notice>}
      <View style={styles.filters}>
        <ChoiceRow
          role="button"
          choices={KINDS}
          selected={filter.kind}
          onSelect={(kind) => setFilter(allOf(kind))}
        />
        <ChoiceRow
          role="button"
          layout="chips"
          choices={[{ value: 'all', label: '全部状态' }, ...statuses]}
          selected={filter.status}
          onSelect={(status) => setFilter({ ...filter, status })}
        />
      </View>
      <Field
        aria-label="检索已加载内容"
        placeholder="在已加载内容中查找标题、正文或作者"
        value={filter.search}
        onChangeText={(search) => setFilter({ ...filter, search })}
      />
      <Notice>筛选仅作用于已加载的内容，不代表全部搜索结果。</Notice>
    </>
  );

  // A page that loads behind the review would stop the action that runs in it.
  const readsOn = list.hasMore && isVisible && !error && !openRow;
  return (
    <>
      <Screen
        virtualized
        refreshing={loading}
        onRefresh={list.refresh}
        onEndReached={readsOn ? list.loadMore : undefined}
        keptAbove={controls}
      >
        {error !== '' && <Notice danger>{error}</Notice>}
        {denied && <Notice>内容管理权限尚未确认，已隐藏之前读取的内容；请重新核对权限。</Notice>}
        {(error !== '' || denied) && (
          <SpacedButton
            title="重试读取内容"
            variant="light"
            disabled={isWaiting}
            onPress={denied ? list.refresh : list.retry}
          />
        )}
        {loading && <Notice>正在核对内容管理权限并读取内容…</Notice>}
        {!loading && loaded && !denied && (
          <Notice>{`当前显示 ${shown.length} / 已加载 ${list.items.length} / 共 ${list.total} 条`}</Notice>
        )}
        {isVisible && loaded && !loading && !error && shown.length === 0 && (
          <Empty>已加载内容中没有符合条件的记录</Empty>
        )}
        {shown.map((row) => (
          <ContentCard
            key={row.id}
            row={row}
            buttonTitle={isPosts ? '审阅图文' : '审阅评论'}
            disabled={isWaiting}
            onOpen={() => records.open(row)}
          />
        ))}
        {list.hasMore && !denied && (
          <Button
            title={list.loadingMore ? '正在加载内容…' : '继续加载内容'}
            variant="light"
            disabled={isWaiting}
            onPress={list.loadMore}
          />
        )}
      </Screen>
      {openRow && (
        <ContentReview
          title={isPosts ? '图文内容' : '评论内容'}
          row={openRow}
          actions={records.actionsFor(openRow)}
          onClose={back}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({ filters: { marginBottom: 8 } });
