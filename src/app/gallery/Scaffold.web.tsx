import { useState } from 'react';
import { View } from 'react-native';

import { CommunitySwitcher } from '../../ui/community/CommunitySwitcher';
import { AndroidLocalDateTimeField } from '../../ui/DateTimeField';
import {
  AndroidAuthoringField,
  AndroidEditorButton,
  AndroidRootPageIntro,
  AndroidSemanticText,
  AndroidServiceRow,
  AndroidShellInsetsContext,
} from '../../ui/pageChrome';
import { Screen } from '../../ui/Screen';
import { AndroidScrollMemoryContext } from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { TabBar, type TabBarProps } from '../../ui/TabBar';
import { Button, Card, ContentTypeBadge, Row } from '../../ui/widgets';

const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export const communities = [
  { communityId: 'books', name: '周末读书会', membershipRole: 'owner' },
  { communityId: 'runners', name: '江边晨跑小队', membershipRole: 'admin' },
  { communityId: 'offline', name: '切换会失败的社群', membershipRole: 'member' },
  { communityId: 'long', name: '一个名字很长很长、一行写不下的摄影爱好者社群', membershipRole: 'member' },
];

type Tab = Parameters<TabBarProps['navigate']>[0];

/** Whole pages in the frame that the app's shell gives them: `#gallery?page=scaffold`. */
export function Scaffold() {
  const [tab, setTab] = useState<Tab>('plaza');
  const [current, setCurrent] = useState('books');
  const [places] = useState(() => new Map<string, number>());
  return (
    <View style={{ flex: 1 }}>
      <CommunitySwitcher
        access={{ currentCommunity: communities.find((one) => one.communityId === current), communities }}
        androidPageTitle={
          { plaza: '广场', communities: '社群', publish: '发布', notifications: '动态', account: '我的' }[tab]
        }
        nativeCompactLayout
        onSelect={async (id) => {
          await later(800);
          if (id !== 'offline') setCurrent(id);
          return id !== 'offline';
        }}
        onBrowseCommunities={() => setTab('communities')}
        onCreateCommunity={() => {}}
      />
      <AndroidScrollMemoryContext.Provider value={places}>
        <AndroidShellInsetsContext.Provider value>
          {tab === 'plaza' && <Feed />}
          {tab === 'publish' && <Form />}
          {tab === 'account' && <Account />}
        </AndroidShellInsetsContext.Provider>
      </AndroidScrollMemoryContext.Provider>
      <TabBar active={tab} navigate={setTab} />
    </View>
  );
}

const filters = ['全部', '图文', '活动', '课堂'];

function Feed() {
  const [filter, setFilter] = useState('全部');
  const [count, setCount] = useState(2000);
  const [refreshing, setRefreshing] = useState(false);
  const [loadingMore, setLoadingMore] = useState(false);
  return (
    <Screen
      virtualized
      androidCompact
      androidScrollKey={`feed:${filter}`}
      refreshing={refreshing}
      onRefresh={async () => {
        setRefreshing(true);
        await later(1200);
        setRefreshing(false);
      }}
      loadingMore={loadingMore}
      onEndReached={async () => {
        if (loadingMore) return;
        setLoadingMore(true);
        await later(1000);
        setCount((now) => now + 10);
        setLoadingMore(false);
      }}
      stickyHeader={
        <View style={{ flexDirection: 'row', gap: 8 }}>
          {filters.map((name) => (
            <View key={name} style={{ flex: 1 }}>
              <Button
                title={name}
                variant={name === filter ? 'gold' : 'light'}
                onPress={() => setFilter(name)}
              />
            </View>
          ))}
        </View>
      }
    >
      {Array.from({ length: count }, (_, index) => (
        <Post key={index} index={index} />
      ))}
    </Screen>
  );
}

function Post({ index }: { index: number }) {
  const sentences = 1 + ((index * 7) % 5);
  return (
    <Card onPress={() => {}}>
      <View style={{ alignItems: 'flex-start', gap: 8 }}>
        <ContentTypeBadge type={(['post', 'activity', 'course'] as const)[index % 3]!} showLabel />
        <AndroidSemanticText>第 {index + 1} 条</AndroidSemanticText>
        <AndroidSemanticText>
          {'周末一起读完一本书，再聊聊各自的想法。'.repeat(sentences)}
        </AndroidSemanticText>
      </View>
    </Card>
  );
}

function Form() {
  const [start, setStart] = useState('2026-12-01T10:05:00.000Z');
  const [end, setEnd] = useState('');
  return (
    <Screen>
      <AndroidAuthoringField label="活动名称" placeholder="给活动起个名字" />
      <View style={{ gap: 16 }}>
        <AndroidLocalDateTimeField value={start} onChange={setStart} />
        <AndroidLocalDateTimeField value={end} onChange={setEnd} label="结束时间" />
        <AndroidLocalDateTimeField value="" onChange={setEnd} label="报名截止时间" disabled />
      </View>
      <AndroidEditorButton title="发布活动" />
    </Screen>
  );
}

function Account() {
  const [loading, setLoading] = useState(false);
  return (
    <Screen androidCompact refreshing={loading}>
      <AndroidRootPageIntro
        title="管理你的内容与服务"
        actionLabel="重新加载"
        onAction={async () => {
          setLoading(true);
          await later(1500);
          setLoading(false);
        }}
      />
      <Row title="钻石钱包" value="128 钻石" onPress={() => {}} />
      {Array.from({ length: 16 }, (_, index) => (
        <AndroidServiceRow key={index} title={`服务 ${index + 1}`} meta="说明文字" onPress={() => {}} />
      ))}
    </Screen>
  );
}
