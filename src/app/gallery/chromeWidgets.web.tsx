import type { ReactNode } from 'react';
import { View } from 'react-native';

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
import { BrandMark } from '../../ui/widgets';

const nothing = () => {};

export const chromeWidgets: Record<string, ReactNode> = {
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
  Editor: (
    <>
      <AndroidAuthoringField label="活动名称" placeholder="给活动起个名字" />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 12 }}>
        <AndroidAuthoringField inline label="人数上限" placeholder="30" />
        <AndroidAuthoringField inline label="价格（元）" placeholder="0" />
      </View>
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
