import { useState, type ReactNode } from 'react';
import { View } from 'react-native';

import { createAppearanceStore } from '../../ui/ios/appearanceStore';
import { IOSRecordPresentation } from '../../ui/ios/design';
import { IOSDateTimeField } from '../../ui/ios/IOSDateTimeField';
import { IOSDesignProvider } from '../../ui/ios/IOSDesignProvider';
import { ContentTypeBadge, RoleBadge } from '../../ui/ios/kit/badges';
import { Button } from '../../ui/ios/kit/Button';
import { CommunityContextBar } from '../../ui/ios/kit/CommunityContextBar';
import { CommunitySwitcher } from '../../ui/ios/kit/CommunitySwitcher';
import { Field } from '../../ui/ios/kit/Field';
import { GlyphIcon } from '../../ui/ios/kit/GlyphIcon';
import { Header } from '../../ui/ios/kit/Header';
import { Hero } from '../../ui/ios/kit/Hero';
import { BrandLoadingIndicator, SkeletonRows, StartupBrandAnimation } from '../../ui/ios/kit/loading';
import { Row } from '../../ui/ios/kit/Row';
import { Screen } from '../../ui/ios/kit/Screen';
import { TabBar } from '../../ui/ios/kit/TabBar';
import { Empty, Notice, SectionTitle } from '../../ui/ios/kit/texts';
import { lineGlyphs } from '../../ui/ios/lineGlyphs';
import { communities } from './Scaffold.web';

interface IOSKitPageProps {
  /** False leaves the design provider out. */
  designed: boolean;
  appearance: object;
  children: ReactNode;
}

const nothing = () => {};

/** The iOS kit, which no screen draws. The first tab has its widgets; the others each scroll a long list. */
export function IOSKitPage({ designed, appearance, children }: IOSKitPageProps) {
  const [store] = useState(() =>
    createAppearanceStore({
      read: async () => JSON.stringify({ version: 1, ...appearance }),
      write: async () => {},
    }),
  );
  const [tab, setTab] = useState('plaza');
  const [currentId, setCurrentId] = useState('books');
  const current = communities.find(({ communityId }) => communityId === currentId);
  const currentCommunity = current && {
    ...current,
    managementAvailable: current.membershipRole !== 'member',
  };
  const page = (
    <View style={{ flex: 1 }}>
      <CommunitySwitcher access={{ currentCommunity, communities }} onSelect={setCurrentId} />
      {tab === 'plaza' ? (
        <Screen>
          {children}
          <IOSKitWidgets />
        </Screen>
      ) : (
        <Screen virtualized loadingMore scrollPositionKey={tab}>
          {Array.from({ length: 200 }, (_, index) => (
            <Row key={index} title={`第 ${index + 1} 条`} onPress={nothing} />
          ))}
        </Screen>
      )}
      <TabBar active={tab} navigate={setTab} />
    </View>
  );
  return designed ? <IOSDesignProvider store={store}>{page}</IOSDesignProvider> : page;
}

export function IOSKitWidgets() {
  const [start, setStart] = useState('2026-12-01T10:05:00.000Z');
  const [end, setEnd] = useState('');
  return (
    <>
      <SectionTitle>标题与标记</SectionTitle>
      <Header eyebrow="ACCOUNT" title="我的社群" action={<Button title="保存" variant="light" />} />
      <Hero
        label="本月"
        title="周末读书会"
        body="一起读完一本书，再聊聊各自的想法。"
        metric="128"
        metricLabel="位成员"
      />
      <Line>
        {[...lineGlyphs.keys(), 'content'].map((name, index) => (
          <GlyphIcon key={name} name={name} size={24} active={index === 0} />
        ))}
      </Line>
      <Line>
        {(['owner', 'admin', 'member'] as const).map((role) => (
          <RoleBadge key={role} role={role} />
        ))}
        {(['post', 'activity', 'course'] as const).map((type) => (
          <ContentTypeBadge key={type} type={type} showLabel={type !== 'course'} />
        ))}
      </Line>
      <CommunityContextBar communityName="周末读书会" canManage onManage={nothing} onOpenCurrent={nothing} />

      <SectionTitle>条目与按钮</SectionTitle>
      <Row title="账户设置" meta="通知、隐私与安全" badge="新" onPress={nothing} />
      <Row title="钻石余额" value="128 钻石" />
      <Button title="确认报名" />
      <Button title="开通会员" variant="gold" />
      <Button title="删除" variant="danger" />
      <Button title="名额已满" disabled />

      <SectionTitle>输入</SectionTitle>
      <Field placeholder="给活动起个名字" />
      <Field placeholder="介绍一下这次活动" multiline />
      <IOSDateTimeField value={start} onChange={setStart} />
      <IOSDateTimeField value={end} onChange={setEnd} label="活动结束时间" />
      <IOSDateTimeField value="" onChange={nothing} label="报名截止时间" disabled />

      <SectionTitle>提示与加载</SectionTitle>
      <Notice>报名成功后可在“我的活动”查看。</Notice>
      <IOSRecordPresentation.Provider value>
        <Notice>记录页里的提示不带底色。</Notice>
        <Notice danger>订单读取失败，请重试。</Notice>
      </IOSRecordPresentation.Provider>
      <Empty>还没有内容</Empty>
      <BrandLoadingIndicator label="正在加载" />
      <SkeletonRows count={2} />
      <StartupBrandAnimation />
    </>
  );
}

function Line({ children }: { children: ReactNode }) {
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginVertical: 8 }}>{children}</View>
  );
}
