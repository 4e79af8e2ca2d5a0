import type { Phone } from './phone';

/** The stretches of an application for a merchant account, on the page that edits it. */
export function merchantSteps(phone: Phone) {
  const { button, tab, text } = phone;

  async function fill(values: Record<string, string>): Promise<void> {
    for (const [label, value] of Object.entries(values))
      await phone.page.getByLabel(label, { exact: true }).fill(value);
  }

  async function confirm(title: string, outcome: string): Promise<void> {
    await button(title).click();
    await button('确认继续').click();
    await text(outcome).waitFor();
  }

  async function upload(label: string, count: number): Promise<void> {
    phone.willPick([{ name: `${label}${count}.png`, content: `第 ${count} 份` }]);
    await button(`选择${label}`).click();
    await button('确认上传').click();
    await text(`${label}：已选择 ${count} 份`).waitFor();
  }

  /** Saves the subject, a sole proprietor, and fills in all that WeChat asks for. */
  async function fillApplication(shortName: string): Promise<void> {
    await button('个体工商户').click();
    await fill({
      '经营者、法定代表人或负责人姓名': '韦青',
      经营类目: '文化艺术交流',
      注册地址: '泉州市鲤城区西街 116 号',
      客服电话: '0595-2286620',
      联系手机: '13800002046',
    });
    await button('本人已阅读并同意商户入网及结算协议').click();
    await confirm('保存主体资料', '主体资料已保存，尚未提交微信审核');

    await tab('经营信息').click();
    await fill({ 微信支付页商户简称: shortName, '移动应用 AppID': 'wx5f3a9c0e7b2d4816' });
    await button('APP').click();
    await tab('主体有效期').click();
    await button('重新填写完整安全资料（不读取原证件）').click();
    await fill({
      '营业执照有效期开始（年-月-日）': '2019-05-20',
      '营业执照有效期结束（年-月-日或长期）': '长期',
    });
    await tab('负责人证件').click();
    await fill({
      负责人证件号码: '350502195203080011',
      '证件有效期开始（年-月-日）': '2008-03-08',
      '证件有效期结束（年-月-日或长期）': '长期',
    });
    await tab('联系方式与结算').click();
    await fill({
      '超级管理员姓名（须为负责人本人）': '韦青',
      超级管理员手机: '13800002046',
      超级管理员邮箱: 'wei@guanniao.example',
      实际客服电话: '0595-2286620',
      '结算规则 ID': '719',
      行业资质类型: '文化艺术',
      开户银行: '泉州银行',
    });
    await tab('经营场景材料').click();
    await upload('APP 经营页面截图', 1);
    await upload('APP 经营页面截图', 2);
    await upload('经营资质材料', 1);
  }

  async function submitApplication(): Promise<void> {
    await button('本人为经营者或负责人，确认微信开户意愿').click();
    await confirm('保存微信申请草稿', '当前微信申请：资料草稿');
    await confirm('提交微信审核', '当前微信申请：微信审核中');
  }

  async function signAtWechat(): Promise<void> {
    await button('前往微信授权确认').click();
    const [wechat] = await Promise.all([phone.page.waitForEvent('popup'), button('前往微信').click()]);
    await wechat.getByRole('button', { name: '确认签约' }).click();
    await wechat.getByText('签约完成，请返回 APP。').waitFor();
    await wechat.close();
    await button('返回办理进度').click();
    await text('微信申请：微信进件已通过').waitFor();
  }

  return { fill, confirm, fillApplication, submitApplication, signAtWechat };
}
