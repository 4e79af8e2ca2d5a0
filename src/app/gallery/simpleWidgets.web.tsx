import { Fragment, useState, type ComponentProps, type ReactNode } from 'react';
import { View } from 'react-native';

import { AndroidListStatus } from '../../ui/AndroidListStatus';
import type { AndroidIconName } from '../../ui/icons/AndroidOutlineIcon';
import {
  BrandLoadingIndicator,
  BrandMark,
  Button,
  ButtonRow,
  Card,
  Checkbox,
  ChoiceRow,
  ContentTypeBadge,
  Empty,
  Field,
  GlyphIcon,
  Header,
  Hero,
  Notice,
  RoleBadge,
  Row,
  RowGroup,
  SectionTitle,
  SkeletonRows,
  StartupBrandAnimation,
} from '../../ui/widgets';

const icons: AndroidIconName[] = [
  'plaza',
  'communities',
  'publish',
  'updates',
  'account',
  'like',
  'comment',
  'bookmark',
  'share',
  'more',
  'lock',
  'management',
  'content',
  'wallet',
  'settings',
  'switch',
  'arrow',
];
const nothing = () => {};

function Line({ children }: { children: ReactNode }) {
  return (
    <View
      style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, paddingVertical: 6 }}
    >
      {children}
    </View>
  );
}

function Input(props: ComponentProps<typeof Field>) {
  const [value, setValue] = useState(props.value ?? '');
  return <Field {...props} aria-label={props.placeholder} value={value} onChangeText={setValue} />;
}

function SubmitButton() {
  const [busy, setBusy] = useState(false);
  const submit = () => {
    setBusy(true);
    setTimeout(() => setBusy(false), 1500);
  };
  return <Button title={busy ? '正在提交…' : '提交后暂时停用'} disabled={busy} onPress={submit} />;
}

function Tick(props: Omit<ComponentProps<typeof Checkbox>, 'checked' | 'onChange'>) {
  const [checked, setChecked] = useState(props.mark === 'box');
  return <Checkbox {...props} checked={checked} onChange={setChecked} />;
}

function Chooser({
  labels,
  ...props
}: { labels: string[] } & Pick<ComponentProps<typeof ChoiceRow>, 'layout' | 'tone' | 'role' | 'disabled'>) {
  const [selected, setSelected] = useState(0);
  const choices = labels.map((label, value) => ({ value, label }));
  return <ChoiceRow {...props} choices={choices} selected={selected} onSelect={setSelected} />;
}

const columns = ['全部', '读书笔记', '线下活动回顾', '新人报到', '好书推荐', '提问与解答'];

const list = {
  loading: false,
  error: '',
  count: 0,
  total: 0,
  name: '已购权益',
  unit: '条',
  emptyMessage: '还没有已购权益，去广场看看吧',
  onRetry: nothing,
};

export const simpleWidgets: Record<string, ReactNode> = {
  Header: (
    <>
      <Header eyebrow="社群经营" title="今天的社群" />
      <Header
        eyebrow="活动报名"
        title="周末线下读书会：从一本书开始认识新朋友"
        action={<GlyphIcon name="settings" />}
      />
    </>
  ),
  Hero: (
    <>
      <Hero
        label="本月收益"
        title="把经验分享给更多人"
        body="完成一次活动或一门课程，收益会在结算后进入钱包。"
        metric="¥1,280.00"
        metricLabel="可提现余额"
      />
      <View style={{ height: 12 }} />
      <Hero label="社群公告" title="新成员欢迎日" body="每周五晚八点，一起认识新朋友。" />
    </>
  ),
  Row: (
    <RowGroup>
      <Row title="订单与退款" meta="查看课程、活动和社群的订单" value="3 笔待处理" onPress={nothing} />
      <Row title="通知设置" badge="新" onPress={nothing} />
      <Row title="加入社群的时间" meta="2026年03月08日 20:00" value="已确认" />
      <Row title="一个名字很长很长的社群活动，标题会换行显示而不会被截断" badge="进行中" onPress={nothing} />
    </RowGroup>
  ),
  Card: (
    <>
      <Card>
        <Line>
          <BrandMark />
          <ContentTypeBadge type="post" />
          <RoleBadge role="owner" />
        </Line>
      </Card>
      <Card onPress={nothing}>
        <Line>
          <GlyphIcon name="content" active />
          <ContentTypeBadge type="course" showLabel />
        </Line>
      </Card>
    </>
  ),
  Button: (
    <>
      {(['dark', 'gold', 'light', 'danger'] as const).map((variant) => (
        <Button
          key={variant}
          title={{ dark: '确认报名', gold: '已选择', light: '返回', danger: '退出社群' }[variant]}
          variant={variant}
          onPress={nothing}
        />
      ))}
      <SubmitButton />
      <Button title="暂时不可用" disabled />
      <Button title="我已阅读并同意服务协议与隐私政策，确认提交这次活动的报名信息" onPress={nothing} />
    </>
  ),
  ButtonRow: (
    <ButtonRow>
      <Button title="刷新申请状态" variant="light" onPress={nothing} />
      <Button title="提交入群申请" onPress={nothing} />
    </ButtonRow>
  ),
  Checkbox: (
    <>
      <Tick label="我已阅读并同意社群加入协议" />
      <Tick label="投稿广场" hint="勾选后由平台审核，通过后才会公开展示" mark="box" />
      <Tick label="电子普通发票" role="radio" mark="dot" />
      <Tick label="管理成员" mark="box" disabled />
      <Tick label="我已阅读并同意" quiet />
    </>
  ),
  ChoiceRow: (
    <>
      <Chooser labels={['图文', '活动', '课堂']} />
      <Chooser labels={['图文', '活动', '课堂']} tone="raised" />
      <Chooser labels={['图文', '活动', '课堂']} tone="dark" role="button" />
      <Chooser labels={['图文', '活动', '课堂']} disabled />
      <Chooser labels={columns} layout="chips" role="radio" />
      <Chooser labels={columns} layout="scrollingChips" role="button" />
    </>
  ),
  Field: (
    <>
      <Input placeholder="请输入手机号" keyboardType="phone-pad" />
      <Input placeholder="社群名称" value="周末读书会" />
      <Input placeholder="登录密码" value="abcdefgh" secureTextEntry />
      <Input placeholder="说说这次活动的安排" multiline />
    </>
  ),
  Notice: (
    <>
      <Notice>报名成功，活动开始前会提醒你。</Notice>
      <Notice danger>暂时无法加载，请稍后刷新重试</Notice>
    </>
  ),
  Empty: <Empty>还没有内容，发布第一条动态吧</Empty>,
  AndroidListStatus: (
    <>
      <AndroidListStatus {...list} loading />
      <AndroidListStatus {...list} count={10} total={25} />
      <AndroidListStatus {...list} count={10} total={25} error="暂时无法加载，请稍后刷新重试" />
      <AndroidListStatus {...list} />
    </>
  ),
  Badges: (
    <>
      <Line>
        {(['owner', 'admin', 'member'] as const).map((role) => (
          <RoleBadge key={role} role={role} />
        ))}
      </Line>
      <Line>
        {(['post', 'activity', 'course'] as const).map((type) => (
          <Fragment key={type}>
            <ContentTypeBadge type={type} />
            <ContentTypeBadge type={type} showLabel />
          </Fragment>
        ))}
      </Line>
    </>
  ),
  Icons: (
    <>
      <Line>
        {icons.map((name) => (
          <GlyphIcon key={name} name={name} />
        ))}
      </Line>
      <Line>
        {icons.map((name) => (
          <GlyphIcon key={name} name={name} active size={32} />
        ))}
      </Line>
    </>
  ),
  'Brand and loading': (
    <>
      <Line>
        <BrandMark size={28} />
        <BrandMark />
        <BrandMark size={76} />
        <StartupBrandAnimation />
      </Line>
      <BrandLoadingIndicator label="内容加载中" />
    </>
  ),
  SkeletonRows: <SkeletonRows />,
  'SkeletonRows, compact': <SkeletonRows count={1} compact />,
  SectionTitle: <SectionTitle>最近的活动</SectionTitle>,
};
