const { readFileSync } = require('node:fs');
const Module = require('node:module');
const path = require('node:path');

const { getDefaultConfig } = require('expo/metro-config');
const { require: requireTypeScript } = require('tsx/cjs/api');

const { writePdfPage } = requireTypeScript('./scripts/buildPdfPage.ts', __filename);
const { shortenModules } = requireTypeScript('./scripts/shortenModules.ts', __filename);

const SHARED = 'const commonChunk = extractCommonChunk(chunks, graph, options);';

/**
 * Expo puts every module that two screens share into one script, and a browser loads that at each start: the
 * more screens, the slower. With this, a screen's script brings all that the start hasn't; what a second
 * screen brings again is passed over by the runtime.
 */
function completeScripts() {
  const file = require.resolve('@expo/metro-config/build/serializer/serializeChunks.js');
  const source = readFileSync(file, 'utf8');
  if (!source.includes(SHARED))
    throw new Error(`Expo splits its scripts another way now; see ${__filename}.`);
  const changed = new Module(file);
  changed.filename = file;
  changed.paths = Module._nodeModulePaths(path.dirname(file));
  changed._compile(source.replace(SHARED, 'const commonChunk = undefined;'), file);
  require(file).graphToSerialAssetsAsync = changed.exports.graphToSerialAssetsAsync;
}

/** What nearly every file calls many times over. Asking for it anew at each call costs time and bytecode. */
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
const serialize = config.serializer.customSerializer;
config.serializer.customSerializer = Object.assign((entry, preModules, graph, options) => {
  if (graph.transformOptions.platform === 'android' && !graph.transformOptions.dev)
    shortenModules([...graph.dependencies.values()], options.createModuleId);
  return serialize(entry, preModules, graph, options);
}, serialize);
completeScripts();
writePdfPage();
module.exports = config;
