// Made by scripts/buildLegal.ts; don't edit.
export const LEGAL_DOCUMENT_SHA256: Record<string, string> = {
  "terms": "853d7b5dedcd3b2ca5aff5cd7d07d492a33d52b7999dcd0e276627320404da3c",
  "privacy": "cb2fd95d2a0598b6f536ac59a784f5b1da403746ab0b639905ed488db6a267d6",
  "personal-information-list": "4d79260116f3f0bf4103a175801d6d6c3855412b3de14c3e61bc88dc54f86e21",
  "third-party-services": "71c17e2fad563ac6056757973f5c3c5e5146e3e57404077e15b64bb1ea06004b",
  "minors": "71071a63c2a835a23c51457274ac8de2ec2195f00cfd73489ce35027b6b9c66b",
  "content-community-rules": "3380240c59645111715571c07fe2fce62f55dd7b7871797bf9a3ea5b492ecb40",
  "intellectual-property": "3ba56e170d0674ee6e7d27e1ce0f7cf303783105c8fefadd119548f7db70eb3b",
  "paid-services-refunds": "205b5a2c3aab0750a38e4071a7ca0dc37c62519fccb93a7bc6a3555b3a95b72e",
  "community-membership": "32e4be2cab40648e0c003eeae6c21ea344b7f5c011e83829561ce8e9ff3ed8e4",
  "creator-community-operator": "eca8f2982f49229b59220ea2a935306aa83cb8d68c9b72eb6209a32bbc0c3c3a",
  "merchant-onboarding-settlement": "8ce4d83d85e31bc36fc9ef93df9054bafd5717afdf7216f2916b4f4332a74005",
  "wechat-partner-service": "5273cd29a12735309ab6a4aeb21ed28ed4a6aeb563340ac91f6b36c0d3ab8d42",
  "account-cancellation": "29967849826b33f6c82143f3bf3a9a94c8ac279b9a3e4a9e8599118b7e375067",
  "notifications-marketing": "f0b1d2f4edbdb4ea4b23be32c9c3390c002aff48323e91125ae5a4093ec5a971",
  "cookies-local-storage": "20e395f03f6a7fce5a2723297ab9809490e63e25e0d2efc2a70f099e9001db79",
  "complaints-appeals": "80982391de5c6a7b36dc450dd5ba94750bff2372290fa60ffb545aa0d8c533c5",
  "platform-rule-changes": "c7f87f3dc6de67226885f7cbaf714813a8f3986fdd51015b71ab9e4c34fdff49"
};
export const LEGAL_BUNDLE_SHA256 = "08ef1fcb531ab89f5d11069a25788c5be72ed316ccf137b50f5db2718d1f32f5";
export const LEGAL_TERMS_SHA256 = "853d7b5dedcd3b2ca5aff5cd7d07d492a33d52b7999dcd0e276627320404da3c";
export const LEGAL_PRIVACY_SHA256 = "cb2fd95d2a0598b6f536ac59a784f5b1da403746ab0b639905ed488db6a267d6";
