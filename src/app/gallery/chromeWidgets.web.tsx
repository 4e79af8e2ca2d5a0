import { useState, type ReactNode } from 'react';
import { View } from 'react-native';

import { dialogs } from '../../platform/dialogs';
import { AndroidLocalDateTimeField } from '../../ui/DateTimeField';
import {
  AndroidAuthoringField,
  AndroidEditorButton,
  AndroidFlatSection,
  AndroidPageBrand,
  AndroidPageSummary,
  AndroidPlazaCaption,
  AndroidRootPageIntro,
  AndroidSectionHeading,
  AndroidSemanticText,
  AndroidServiceGroup,
  AndroidServiceRow,
  AndroidSubpageHeader,
} from '../../ui/pageChrome';
import { BrandMark, Button, CommunityContextBar, CommunitySwitcher, TabBar } from '../../ui/widgets';

const nothing = () => {};

const communities = [
  { communityId: '1', name: '周末读书会', membershipRole: 'owner' },
  { communityId: '2', name: '城市夜跑与户外徒步爱好者联盟', membershipRole: 'admin' },
  { communityId: '3', name: '亲子烘焙', membershipRole: 'member' },
];

/** Every second switch fails. */
function Switcher({ title, compact }: { title?: string; compact?: boolean }) {
  const [current, setCurrent] = useState(0);
  const [calls, setCalls] = useState(0);
  const select = async (id: string) => {
    await new Promise((resolve) => setTimeout(resolve, 800));
    setCalls(calls + 1);
    if (calls % 2) return false;
    setCurrent(communities.findIndex(({ communityId }) => communityId === id));
    return true;
  };
  return (
    <CommunitySwitcher
      access={{ currentCommunity: { ...communities[current]!, managementAvailable: true }, communities }}
      nativeCompactLayout={compact}
      androidPageTitle={title}
      onSelect={select}
      onManage={nothing}
      onBrowseCommunities={nothing}
      onCreateCommunity={nothing}
    />
  );
}

function Tabs() {
  const [active, setActive] = useState('plaza');
  return (
    <View style={{ height: 66 }}>
      <TabBar active={active} navigate={setActive} />
    </View>
  );
}

function DateTime() {
  const [value, setValue] = useState('');
  return <AndroidLocalDateTimeField label="开始时间" value={value} onChange={setValue} />;
}

const ask = (choices: string[]) =>
  void dialogs.show({
    title: '有未保存的内容',
    message: '离开会放弃当前未保存的编辑。可先返回编辑并保存草稿。',
    dismissible: true,
    buttons: [
      { text: '继续编辑', style: 'cancel' },
      ...choices.map((text) => ({ text })),
      { text: '放弃并离开', style: 'destructive' },
    ],
  });

export const chromeWidgets: Record<string, ReactNode> = {
  'Community bar': (
    <>
      <Switcher title="广场" compact />
      <Switcher compact />
      <Switcher />
      <CommunitySwitcher onSelect={async () => false} />
      <View style={{ height: 12 }} />
      <CommunityContextBar communityName="周末读书会" canManage onManage={nothing} onOpenCurrent={nothing} />
      <CommunityContextBar canManage={false} onManage={nothing} onOpenCurrent={nothing} />
    </>
  ),
  'Tab bar': <Tabs />,
  'Sub-page': (
    <>
      <AndroidSubpageHeader title="活动管理" backLabel="返回我的" onBack={nothing} />
      <AndroidSectionHeading>进行中的活动</AndroidSectionHeading>
      <AndroidPageSummary>共 3 场活动，最近一场在周六晚上开始。</AndroidPageSummary>
      <AndroidFlatSection onPress={nothing}>
        <AndroidSemanticText>周末线下读书会</AndroidSemanticText>
        <AndroidSemanticText>2026年03月14日 19:30（北京时间）</AndroidSemanticText>
      </AndroidFlatSection>
      <AndroidFlatSection>
        <AndroidSemanticText>新成员欢迎日</AndroidSemanticText>
      </AndroidFlatSection>
    </>
  ),
  'Root page': (
    <>
      <AndroidPageBrand title="广场">
        <BrandMark size={30} />
      </AndroidPageBrand>
      <AndroidPlazaCaption />
      <AndroidRootPageIntro title="管理你的内容与服务" actionLabel="查看全部" onAction={nothing} />
      <AndroidRootPageIntro title="只有标题" />
      <AndroidServiceGroup>
        <AndroidServiceRow title="我的订单" meta="课程、活动和社群的订单" onPress={nothing} />
        <AndroidServiceRow title="发票与退款" statusLabel="只读" onPress={nothing} />
        <AndroidServiceRow title="企业提现" meta="完成企业认证后可用" statusLabel="暂未开放" />
      </AndroidServiceGroup>
    </>
  ),
  Dialog: (
    <>
      <Button title="提问" variant="light" onPress={() => ask([])} />
      <Button title="三个选择的提问" variant="light" onPress={() => ask(['保存草稿'])} />
    </>
  ),
  Editor: (
    <>
      <AndroidAuthoringField label="活动名称" placeholder="给活动起个名字" />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 12 }}>
        <AndroidAuthoringField inline label="人数上限" placeholder="30" />
        <AndroidAuthoringField inline label="价格（元）" placeholder="0" />
      </View>
      <DateTime />
      {(['dark', 'light', 'gold', 'danger'] as const).map((variant) => (
        <AndroidEditorButton
          key={variant}
          title={{ dark: '发布活动', light: '保存草稿', gold: '预览', danger: '取消活动' }[variant]}
          variant={variant}
          onPress={nothing}
        />
      ))}
      <AndroidEditorButton title="发布中…" onPress={nothing} disabled />
    </>
  ),
};
