import type { AccessContext } from '../navigation/access';
import type { GrowthReadLevel } from './growthReadAccess';
import { GROWTH_LISTS, type GrowthListKind } from './records/growthLists';

export type GrowthMode = 'growth' | 'contributions' | 'creationCodes' | 'manageRedemptions';
export type GrowthPageName = GrowthMode | 'personal';
export type GrowthSection = 'config' | GrowthListKind;

/** Who looks at which community. */
export interface GrowthScope {
  accountId: string;
  token: string;
  access: AccessContext | null | undefined;
  communityId: string;
}

interface GrowthPage {
  title: string;
  notice: string;
  /** What it takes to open the page; its sections may ask for more. */
  level: GrowthReadLevel;
  sections: [GrowthSection, ...GrowthSection[]];
}

const READ_ONLY = '仅查看已存在的记录，不会授权推广员、提交贡献、发放奖励或办理转账。';

export const GROWTH_PAGES: Record<GrowthPageName, GrowthPage> = {
  growth: {
    title: '一级推广',
    notice: READ_ONLY,
    level: 'community',
    sections: ['config', 'promoters', 'bindings', 'orders'],
  },
  contributions: {
    title: '贡献激励',
    notice: READ_ONLY,
    level: 'community',
    sections: ['periods', 'events'],
  },
  creationCodes: {
    title: '创建码管理',
    notice: '仅查看当前账号已购创建码。购买和激活暂未开放，不会自动创建社群。',
    level: 'account',
    sections: ['creationCodes'],
  },
  manageRedemptions: {
    title: '兑换码管理',
    notice: '查看批次、码状态与核销记录。生成、停用及兑换暂未开放，可先填写并预览。',
    level: 'community',
    sections: ['batches', 'redemptions'],
  },
  personal: {
    title: '本人贡献记录',
    notice: '查看本社群的本人贡献记录与核验进度。',
    level: 'account',
    sections: ['personalEvents'],
  },
};

export const sectionOf = (section: GrowthSection): { label: string; level: GrowthReadLevel } =>
  section === 'config' ? { label: '公开规则', level: 'community' } : GROWTH_LISTS[section];
