import type { AccessContext } from '../../navigation/access';
import { androidAfterSalesTarget } from '../../navigation/afterSalesTarget';
import {
  androidPersonalContributionTarget,
  androidPersonalPromotionTarget,
} from '../../navigation/personalGrowthTargets';
import type { Navigate } from '../../navigation/routes';
import type { AndroidServiceRowProps as Service } from '../../ui/pageChrome';

export interface AccountServicesOptions {
  access?: AccessContext | null;
  /** Diamonds can be bought and spent at this moment. */
  commerceFeaturesEnabled?: boolean;
  /** Money is only simulated, for an acceptance test. */
  fullSandboxAcceptanceEnabled?: boolean;
  navigate: Navigate;
  onManageCommunity: (communityId: string) => void;
}

const readOnly = (accessibilityHint: string) => ({ statusLabel: '只读', accessibilityHint });

/** The menu of the account's page, in its groups. */
export function accountServices(options: AccountServicesOptions): { heading: string; rows: Service[] }[] {
  const { navigate, fullSandboxAcceptanceEnabled: isSimulated } = options;
  const { trades, assets } = isSimulated ? simulatedMoney(options) : realMoney(options);
  return [
    {
      heading: '内容与学习',
      rows: [
        { title: '我的内容', onPress: () => navigate('myContent') },
        { title: '我的课程', onPress: () => navigate('myCourses') },
        { title: '我的活动', onPress: () => navigate('myActivities') },
      ],
    },
    { heading: '交易与售后', rows: trades },
    {
      heading: '资产与收益',
      rows: [
        ...assets,
        { title: '我的推广', onPress: () => navigate('growth', androidPersonalPromotionTarget) },
        {
          title: '本人贡献记录',
          onPress: () => navigate('contributions', androidPersonalContributionTarget),
        },
      ],
    },
    {
      heading: '设置中心',
      rows: [
        {
          title: '设置中心',
          accessibilityHint: '账号、安全、通知、隐私与反馈',
          onPress: () => navigate('settings'),
        },
        ...management(options),
      ],
    },
  ];
}

type MoneyServices = Record<'trades' | 'assets', Service[]>;

function realMoney({ navigate, commerceFeaturesEnabled }: AccountServicesOptions): MoneyServices {
  return {
    trades: [
      {
        title: '我的订单',
        ...readOnly('查看订单状态，支付与退款暂不可用'),
        onPress: () => navigate('orders'),
      },
      {
        title: '我的发票',
        ...readOnly('查看已有发票，申请开票暂未开放'),
        onPress: () => navigate('orders', androidAfterSalesTarget('invoices')),
      },
      {
        title: '退款与申诉',
        ...readOnly('查看已有申请，提交与处理暂未开放'),
        onPress: () => navigate('orders', androidAfterSalesTarget('refunds')),
      },
    ],
    assets: [
      {
        title: '钻石账户',
        ...(commerceFeaturesEnabled
          ? { accessibilityHint: '查看余额、明细和当前可用的充值方式' }
          : readOnly('查看正式余额与流水，充值暂不可用')),
        onPress: () => navigate('diamonds'),
      },
      {
        title: '收益与提现记录',
        ...readOnly('查看认证与已有记录，提现暂未开放'),
        onPress: () => navigate('earnings'),
      },
    ],
  };
}

function simulatedMoney({ navigate, commerceFeaturesEnabled }: AccountServicesOptions): MoneyServices {
  const diamonds = {
    title: '钻石账户（模拟）',
    accessibilityHint: '本机模拟钻石与消费，不充值、不访问真实资产',
    onPress: () => navigate('diamonds'),
  };
  return {
    trades: [
      { title: '我的订单（模拟）', onPress: () => navigate('orders') },
      {
        title: '我的发票（模拟）',
        accessibilityHint: '发票流程样例，不申请真实发票',
        onPress: () => navigate('finance'),
      },
      { title: '退款与申诉（模拟）', onPress: () => navigate('refunds') },
    ],
    assets: [
      ...(commerceFeaturesEnabled ? [diamonds] : []),
      {
        title: '收益中心（模拟）',
        accessibilityHint: '收益与提现验收，不触发真实转账',
        onPress: () => navigate('earnings'),
      },
      { title: '兑换中心（模拟）', onPress: () => navigate('redemption') },
    ],
  };
}

function management({ access, onManageCommunity }: AccountServicesOptions): Service[] {
  const currentId = access?.currentCommunity?.communityId;
  const community = access?.communities.find(({ communityId }) => communityId === currentId);
  if (community?.managementAvailable !== true) return [];
  const { communityId, name } = community;
  return [
    { title: '社群管理', accessibilityHint: `管理${name}`, onPress: () => onManageCommunity(communityId) },
  ];
}
