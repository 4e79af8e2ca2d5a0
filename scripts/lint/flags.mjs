// A flag of `shutFlag` is a function, so without its call it's always true and opens the path. The types allow that.
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';

/**
 * True for the flag in `flag()`, but not in `use(flag)`, where the call's callee is another node.
 */
const isCalled = (node) => node.parent.type === 'CallExpression' && node.parent.callee === node;

/** Whether the module that `importer` calls `source` exports a flag of this name. */
function exportsFlag(importer, source, name) {
  // Only relative imports are followed; a flag from a package goes unnoticed.
  if (!source.startsWith('.')) return false;
  // Looks at the file's text, not its syntax tree: the declaration must begin a line and have its
  // '=' on that same line.
  const declaration = new RegExp(`^export const ${name}\\b[^;\\n]*=\\s*shutFlag\\(`, 'm');
  return ['.ts', '.tsx']
    .map((ending) => path.resolve(path.dirname(importer), source + ending))
    .some((file) => existsSync(file) && declaration.test(readFileSync(file, 'utf8')));
}

const alwaysCall = {
  create(context) {
    function requireCalls(declaration) {
      // Follows the variable through its scope, so another variable of the same name isn't
      // reported.
      for (const { name, references } of context.sourceCode.getDeclaredVariables(declaration)) {
        for (const { identifier: node, init } of references) {
          // The declaration's own assignment and `typeof flag` in a type don't use the flag as a
          // condition.
          if (init || isCalled(node) || node.parent.type === 'TSTypeQuery') continue;
          context.report({ node, message: `Write ${name}(): without its call a flag is always true.` });
        }
      }
    }
    return {
      CallExpression(node) {
        // `shutFlag(...)()` is called on the spot and leaves no flag to follow.
        if (node.callee.name !== 'shutFlag' || isCalled(node)) return;
        if (node.parent.type === 'VariableDeclarator') requireCalls(node.parent);
        else
          context.report({
            node,
            message: 'Give the flag a constant of its own, so that its uses are checked.',
          });
      },
      ImportSpecifier(node) {
        // The lookup takes the exported name and the check the local one: for `import { a as b }`
        // it searches for `a` and follows `b`.
        if (exportsFlag(context.filename, node.parent.source.value, node.imported.name)) requireCalls(node);
      },
      ExportSpecifier(node) {
        // Without a source, as in `export { a }`, nothing is looked up.
        const { source } = node.parent;
        if (source && exportsFlag(context.filename, source.value, node.local.name)) {
          context.report({ node, message: 'Import a flag from its own file, so that its uses are checked.' });
        }
      },
    };
  },
};

export default { meta: { name: 'flags' }, rules: { 'always-call': alwaysCall } };
