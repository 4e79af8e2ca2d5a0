import type { Phone } from './phone';

/** Stretches that more than one journey walks. */
export function commonSteps(phone: Phone) {
  const { button, field, tab, text } = phone;

  /** A row of the tab 我的, and from there any further ones. */
  async function openMine(...rows: string[]): Promise<void> {
    await tab('我的').click();
    for (const row of rows) await button(row).click();
  }

  return {
    openMine,

    async foundCommunity(name: string, description: string): Promise<void> {
      await phone.communitySwitcher().click();
      await button(/创建社群/)
        .last()
        .click();
      await field('2-100 个字符').fill(name);
      await field('介绍社群定位、成员与内容方向').fill(description);
      await button('提交审核').click();
      await text('社群已创建，正在等待平台审核').waitFor();
    },

    async openPublishing(mode: '活动' | '课程'): Promise<void> {
      await tab('发布').click();
      await tab(mode).last().click();
    },

    async writePaidPost(post: { title: string; teaser: string; body: string; yuan: string }): Promise<void> {
      await field('标题').fill(post.title);
      await field('分享观点、方法、案例或社群动态…').fill(post.teaser);
      await phone.page.getByRole('checkbox', { name: '设置为付费图文' }).click();
      await field('填写付费解锁后的正文').fill(post.body);
      await field('0.01–1000 元').fill(post.yuan);
    },

    async publish(): Promise<void> {
      await button('立即发布').click();
      await button('确认提交').click();
    },

    /** The record of a creation holds the publish tab until its author lets it go. */
    async startNextCreation(): Promise<void> {
      await button('开始下一次创建').click();
      await button('继续').click();
      await button('查询原创建结果').waitFor({ state: 'hidden' });
    },

    /** On the page of an activity that costs money. */
    async chooseTicket(ticket: string, attendee: string): Promise<void> {
      await phone.page.getByRole('radio', { name: ticket }).click();
      // The fields take no typing while the page is busy.
      await text(/^确认报名后将预留名额/).waitFor();
      await field('参加人姓名').fill(attendee);
      await field('参加人手机号').fill('13912345678');
    },

    async register(): Promise<void> {
      await button('报名并核对付款').click();
      await button('确认报名').click();
    },

    /** Makes the order of a ticket or a course, and pays it at the cashier. */
    async payWithWechat(): Promise<void> {
      await button('查看付款信息').click();
      await (await phone.cashierAfter(button('确认并前往微信'))).leaveBy('付款');
    },

    async openWithdrawal(kind: '个人提现' | '企业提现'): Promise<void> {
      await openMine('收益与提现记录');
      await text(/^可提现余额：¥/).waitFor();
      await button(kind).click();
      await button(`${kind}申请与原单恢复`).click();
    },
  };
}
