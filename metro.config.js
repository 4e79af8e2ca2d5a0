const { getDefaultConfig } = require('expo/metro-config');
const { require: requireTypeScript } = require('tsx/cjs/api');

const { writePdfPage } = requireTypeScript('./scripts/buildPdfPage.ts', __filename);

/** What nearly every file calls many times over. Asking for it anew at each call costs a phone time. */
const EVERYDAY_MODULES = [
  'core/ensure',
  'core/ids',
  'core/json',
  'core/messages/inputErrors',
  'core/shape',
  'core/text',
  'ui/tokens',
  'ui/widgets',
].flatMap((name) => [1, 2, 3, 4, 5].map((depth) => '../'.repeat(depth) + name));
const nonInlinedRequires = ['react', 'react/jsx-runtime', 'react-native', ...EVERYDAY_MODULES];

const config = getDefaultConfig(__dirname);
// A module runs on its first use, so that start-up doesn't pay for areas nobody has opened.
config.transformer.getTransformOptions = async () => ({
  transform: { inlineRequires: true, nonInlinedRequires },
});
writePdfPage();
module.exports = config;
