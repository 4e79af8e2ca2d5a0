// Lint rules that need to know where an import leads; the built-in ones see only how it is spelt.
import path from 'node:path';

const root = path.resolve(import.meta.dirname, '../..');

/** From the ground up. Any other folder of `src/` is an area. */
const floors = ['platform', 'core', 'ui', 'navigation', 'an area', 'app'];

/** -1 outside `src/`. */
function floorOf(file) {
  const [top, folder] = file.split('/');
  return top === 'src' ? floors.indexOf(floors.includes(folder) ? folder : 'an area') : -1;
}

const fromRoot = (file) => path.relative(root, file).replaceAll(path.sep, '/');

/** `objection` gets the importing and the imported file, and answers a sentence if they mustn't meet. */
const importRule = (objection) => ({
  create(context) {
    function check({ source }) {
      if (typeof source?.value !== 'string' || !source.value.startsWith('.')) return;
      const target = path.resolve(path.dirname(context.filename), source.value);
      const message = objection(fromRoot(context.filename), fromRoot(target));
      if (message) context.report({ node: source, message });
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportAllDeclaration: check,
      ExportNamedDeclaration: check,
      TSImportType: check,
    };
  },
});

export default {
  meta: { name: 'layout' },
  rules: {
    'never-look-up': importRule(
      (file, target) =>
        floorOf(target) > floorOf(file) && `${target} stands above this file; see docs/layout.md.`,
    ),
    'no-test-code': importRule(
      (_file, target) =>
        /^(sandbox|journeys|scripts)\/|\/testing\/|\.(node|test)$/.test(target) &&
        `${target} is for tests and tools, and must stay out of the app.`,
    ),
  },
};
