import type { LegalDocumentSource } from '../legalText';

export const cookiesLocalStorage: LegalDocumentSource = {
  code: 'cookies-local-storage',
  title: 'Zentrova本地存储与Cookie说明',
  summary: '说明手机应用和网页会在你的设备上保存什么，以及怎样清除。',
  audience: '使用Zentrova手机应用和官方网站的用户',
  category: '隐私与安全',
  keywords: ['本地存储', 'Cookie', '草稿', '清除数据'],
  sections: [
    {
      heading: '手机应用保存的内容',
      paragraphs: [
        '手机应用会保存登录凭证、当前社群、外观设置、通知登记、草稿、课程笔记和尚未确认的操作记录。它们分别用来保持登录、恢复你的选择，以及避免重复提交或者付款。',
        '这些内容保存在手机系统提供的加密存储中，不用于广告，也不用于在其他应用中识别你。',
        '你选取、打开或者导出的文件会在应用的缓存目录里临时保存副本，只供这次操作使用。',
      ],
    },
    {
      heading: '应用内网页和官方网站',
      paragraphs: [
        '应用内的人机验证页面不保存Cookie，也不在网页存储中留下内容，验证结束后就会关闭。视频播放页只在播放期间使用必要的临时数据。',
        '官方网站使用维持登录和安全所必需的Cookie。使用非必要的Cookie前，网站会先征得你的同意。',
      ],
    },
    {
      heading: '怎样清除',
      paragraphs: [
        '退出登录会删除登录凭证。卸载应用，或者在手机系统设置中清除应用数据，会删除应用在本机的全部内容，你自己保存到相册或者文件夹的除外；没有提交的草稿将无法找回。清除前，请先核对没有确认结果的订单和提交。',
        '你可以在浏览器设置中删除或者阻止Cookie。阻止必要的Cookie后，可能无法登录官方网站。',
      ],
    },
  ],
};
