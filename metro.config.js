const { getDefaultConfig } = require('expo/metro-config');
const { require: requireTypeScript } = require('tsx/cjs/api');

const { writePdfPage } = requireTypeScript('./scripts/buildPdfPage.ts', __filename);

const config = getDefaultConfig(__dirname);
// A module runs on its first use, so that start-up doesn't pay for areas nobody has opened.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });
// Metro keeps what it has built, and a release has the settings written into it.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
config.cacheVersion = JSON.stringify(settings);
writePdfPage();
module.exports = config;
