import type { LegalDocumentSource } from '../legalText';

export const notificationsMarketing: LegalDocumentSource = {
  code: 'notifications-marketing',
  title: 'Zentrova通知与营销信息规则',
  summary: '说明我们会发送哪些通知，以及你怎样选择和关闭。',
  audience: '所有接收Zentrova通知的用户',
  category: '隐私与安全',
  keywords: ['系统通知', '短信', '营销信息', '通知偏好'],
  sections: [
    {
      heading: '服务通知',
      paragraphs: [
        '我们会发送与服务有关的通知，例如订单和退款、活动变更、内容审核、课程交付、社群状态、收益和重要规则更新。验证码只通过短信发送。',
        '应用内的动态会保留这些通知。你没有允许系统通知时，也可以打开应用查看。',
      ],
    },
    {
      heading: '你的选择',
      paragraphs: [
        '系统通知需要你主动授权。你可以在“设置中心—通知偏好”中关闭全部系统通知，也可以按类别关闭，或者停用某一台手机；也可以在手机系统设置中关闭。',
        '关闭系统通知不影响应用内的动态。与账号安全、交易和法律权利直接有关的重要事项，我们可能仍会通过短信或者邮件告知。',
      ],
    },
    {
      heading: '营销信息',
      paragraphs: [
        '没有你的同意，我们不会通过短信、电话或者邮件发送商业推广。同意营销不是使用服务的条件，你可以随时免费退订。',
        '社群主和创作者也不得利用从平台取得的联系方式发送无关的推广信息。收到这类信息时，你可以向平台投诉。',
      ],
    },
  ],
};
