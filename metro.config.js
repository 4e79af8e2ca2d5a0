const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// A module runs on its first use, so that start-up doesn't pay for areas nobody has opened.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });
module.exports = config;
