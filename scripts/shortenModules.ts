interface BundledModule {
  path: string;
  dependencies: Map<string, { absolutePath?: string }>;
  output: { data: { code: string } }[];
}

const REQUIRE = /\brequire\(_dependencyMap\[(\d+)\]\)/g;
const MODULE_MARK = /Object\.defineProperty\(exports, "__esModule", \{\n +value: true\n +\}\);/;

/**
 * Shortens two phrases that Metro writes thousands of times, and that came to 0.08 MB of a release's bytecode:
 * a module asks for another by its number, and ours say plainly that they are ES modules. Lines and columns
 * stay where the source map expects them.
 */
export function shortenModules(modules: BundledModule[], idOf: (path: string) => number): void {
  // Numbers are handed out as they're asked for, and the bundle lists its modules by number.
  for (const { path } of modules) idOf(path);
  for (const module of modules) {
    const ids = [...module.dependencies.values()].map(
      ({ absolutePath }) => absolutePath && idOf(absolutePath),
    );
    const shorten = (code: string) => {
      const numbered = code.replace(REQUIRE, (call, at: string) => {
        const id = ids[Number(at)];
        return typeof id === 'number' ? `require(${id})`.padEnd(call.length) : call;
      });
      const isOurs = !module.path.includes('node_modules');
      return isOurs ? numbered.replace(MODULE_MARK, 'exports.__esModule = true;\n\n') : numbered;
    };
    // Copies, since Metro's cache may still hold the originals.
    module.output = module.output.map((one) => ({
      ...one,
      data: { ...one.data, code: shorten(one.data.code) },
    }));
  }
}
