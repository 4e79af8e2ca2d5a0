// Made by scripts/buildLegal.ts; don't edit.
export const LEGAL_DOCUMENT_SHA256: Record<string, string> = {
  "terms": "89e36a69d64ab85379e51c4a4b10cb88c9dafc8f508dd0cae2519971688ebcdd",
  "privacy": "c881ec94f92b9f10892bc4127c2fcaef8a0076b95e18e8670aafc74287b817c1",
  "personal-information-list": "834cff0548bcb80728ecfcb402734707fd7e360b92b7aa20a5dd421815cb5a1f",
  "third-party-services": "3f054a8fd15eae014760e6f64506cf4634c7c31ee1323f4a63c8b084e3587f18",
  "minors": "ff899d69bef76ba403cd55659949a6f398886f6d784afa1674c17417f10fd1e4",
  "content-community-rules": "3380240c59645111715571c07fe2fce62f55dd7b7871797bf9a3ea5b492ecb40",
  "intellectual-property": "3ba56e170d0674ee6e7d27e1ce0f7cf303783105c8fefadd119548f7db70eb3b",
  "paid-services-refunds": "37d58c3aa1ab8183cd84018eecaeac074a9af8bc65979d46e2b9641e0ac0c5be",
  "community-membership": "187cc0de39e0f29ed9371fbe95c740420c33f35cc877f3842c647b4f33e5b135",
  "creator-community-operator": "eca8f2982f49229b59220ea2a935306aa83cb8d68c9b72eb6209a32bbc0c3c3a",
  "merchant-onboarding-settlement": "8ce4d83d85e31bc36fc9ef93df9054bafd5717afdf7216f2916b4f4332a74005",
  "wechat-partner-service": "5273cd29a12735309ab6a4aeb21ed28ed4a6aeb563340ac91f6b36c0d3ab8d42",
  "account-cancellation": "29967849826b33f6c82143f3bf3a9a94c8ac279b9a3e4a9e8599118b7e375067",
  "notifications-marketing": "f0b1d2f4edbdb4ea4b23be32c9c3390c002aff48323e91125ae5a4093ec5a971",
  "cookies-local-storage": "767045831a58a599f76643d93838995f3ce27ffa5a924b1fd825934b07d3ea74",
  "complaints-appeals": "97d3902914729158448964b9fee98a6bd458e28ad6ea44c7beee2084f997bb03",
  "platform-rule-changes": "c7f87f3dc6de67226885f7cbaf714813a8f3986fdd51015b71ab9e4c34fdff49"
};
export const LEGAL_BUNDLE_SHA256 = "b0a157e6453018e8d1ad4a898c3dbda8cb20a982c11ef8e13ae997f71ca5a79c";
export const LEGAL_TERMS_SHA256 = "89e36a69d64ab85379e51c4a4b10cb88c9dafc8f508dd0cae2519971688ebcdd";
export const LEGAL_PRIVACY_SHA256 = "c881ec94f92b9f10892bc4127c2fcaef8a0076b95e18e8670aafc74287b817c1";
