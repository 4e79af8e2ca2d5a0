// The values that WeChat Pay knows for a field, in the order in which the form offers them.

export const identificationLabels = {
  IDENTIFICATION_TYPE_IDCARD: '居民身份证',
  IDENTIFICATION_TYPE_OVERSEA_PASSPORT: '境外护照',
  IDENTIFICATION_TYPE_HONGKONG_PASSPORT: '港澳居民来往内地通行证（香港）',
  IDENTIFICATION_TYPE_MACAO_PASSPORT: '港澳居民来往内地通行证（澳门）',
  IDENTIFICATION_TYPE_TAIWAN_PASSPORT: '台湾居民来往大陆通行证',
  IDENTIFICATION_TYPE_FOREIGN_RESIDENT: '外国人永久居留证',
  IDENTIFICATION_TYPE_HONGKONG_MACAO_RESIDENT: '港澳居民居住证',
  IDENTIFICATION_TYPE_TAIWAN_RESIDENT: '台湾居民居住证',
};

export const certificateLabels = {
  CERTIFICATE_TYPE_2388: '事业单位法人证书',
  CERTIFICATE_TYPE_2389: '统一社会信用代码证书',
  CERTIFICATE_TYPE_2394: '社会团体法人登记证书',
  CERTIFICATE_TYPE_2395: '民办非企业单位登记证书',
  CERTIFICATE_TYPE_2396: '基金会法人登记证书',
  CERTIFICATE_TYPE_2399: '宗教活动场所登记证',
  CERTIFICATE_TYPE_2400: '政府部门下发的其他有效证明文件',
  CERTIFICATE_TYPE_2520: '执业许可证或执业证',
  CERTIFICATE_TYPE_2521: '基层群众性自治组织特别法人统一社会信用代码证',
  CERTIFICATE_TYPE_2522: '农村集体经济组织登记证',
};

export const financeLabels = {
  BANK_AGENT: '银行机构',
  PAYMENT_AGENT: '支付机构',
  INSURANCE: '保险机构',
  TRADE_AND_SETTLE: '交易及结算机构',
  OTHER: '其他金融机构',
};

export const choiceLabels = {
  ...identificationLabels,
  ...certificateLabels,
  ...financeLabels,
  true: '是',
  false: '否',
};
