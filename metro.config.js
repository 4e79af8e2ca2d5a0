const { getDefaultConfig } = require('expo/metro-config');
const { require: requireTypeScript } = require('tsx/cjs/api');

const { writePdfPage } = requireTypeScript('./scripts/buildPdfPage.ts', __filename);

const config = getDefaultConfig(__dirname);
// A module runs on its first use, so that start-up doesn't pay for areas nobody has opened.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });
writePdfPage();
module.exports = config;
