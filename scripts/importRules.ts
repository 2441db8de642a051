import { globSync, readFileSync } from 'node:fs';
import { dirname, posix } from 'node:path';
import { parseSync, Visitor } from 'rolldown/utils';
import { root } from './lib/project.ts';

/** What a package may import beside itself. */
const mayImport: Record<string, string[]> = {
  bridge: [],
  shell: ['bridge'],
  renderer: ['bridge'],
  main: ['shell', 'bridge'],
};

/** In these, each folder is a feature, which others use through its index.ts. */
const haveFeatures = ['main', 'renderer'];

/** What all features of a package stand on: these are used file by file. */
const grounds: Record<string, string[]> = {
  main: ['async', 'disk', 'errors', 'requests', 's3', 'sqlite', 'testing', 'text', 'threads'],
  renderer: ['answers', 'hooks', 'text', 'web-storage'],
};

/** What the features of the interface stand on, and what these may import beside themselves. */
const foundations: Record<string, string[]> = { ui: [], window: ['ui'], requests: ['connections', 'cost'] };

interface Import {
  /** The imported file, or the specifier when it is none of the project's. */
  path: string;
  typeOnly: boolean;
  /** Loaded when it is needed, by `import()`. */
  isLazy: boolean;
}

/** Says of each import in the project's packages that breaks a rule what is wrong with it. */
export function brokenRules(folder: string): string[] {
  const paths = globSync('packages/**/*.{ts,tsx}', { cwd: folder, exclude: ['**/node_modules'] });
  const files = paths.map((path) => path.replaceAll('\\', '/'));
  const graph = new Map(
    files.map((path) => [path, importsOf(path, readFileSync(posix.join(folder, path), 'utf8'), files)]),
  );
  const misdirected = [...graph].flatMap(([path, imports]) =>
    imports.flatMap((imported) => {
      const fault = faultOf(path, imported.path) ?? faultOfTool(path, imported);
      return fault ? [`${path} imports ${imported.path}: ${fault}`] : [];
    }),
  );
  return [...new Set(misdirected), ...cyclesIn(graph)];
}

function faultOf(from: string, to: string): string | undefined {
  const [, fromPackage = '', fromFeature = ''] = from.split('/');
  const [top, toPackage = '', toFeature = '', ...rest] = to.split('/');
  if (top === 'test' || top === 'scripts')
    return from.includes('.test.') ? undefined : `only tests may import from ${top}/`;
  if (top !== 'packages') return undefined;
  if (fromPackage !== toPackage) {
    const allowed = mayImport[fromPackage] ?? [];
    if (allowed.includes(toPackage)) return undefined;
    return `${fromPackage} may import ${allowed.length ? `only ${allowed.join(' and ')}` : 'no other package'}`;
  }
  const toFile = rest.join('/');
  const crosses = fromFeature !== toFeature && from.split('/').length > 3 && toFile !== '';
  if (!haveFeatures.includes(toPackage) || !crosses) return undefined;
  if (grounds[toPackage]?.includes(toFeature)) return undefined;
  if (toFile !== 'index.ts') return `${fromFeature} may use ${toFeature} only through its index.ts`;
  if (toFeature === 'app') return 'app is made of the features, so none of them may use it';
  const allowed = toPackage === 'renderer' && !from.includes('.test.') && foundations[fromFeature];
  if (!allowed || allowed.includes(toFeature)) return undefined;
  return `${fromFeature} may import ${allowed.length ? `only ${allowed.join(' and ')}` : 'no feature'}`;
}

/** The window loads the files of all tools when it starts. */
function faultOfTool(from: string, { path, typeOnly, isLazy }: Import): string | undefined {
  const isEager = from.endsWith('.tool.ts') && path.endsWith('.tsx') && !typeOnly && !isLazy;
  return isEager ? 'a tool loads its components when they are first shown, by import()' : undefined;
}

function importsOf(path: string, source: string, files: readonly string[]): Import[] {
  const parsed = parseSync(path, source);
  const found: Import[] = [];
  const add = (specifier: string, typeOnly: boolean, isLazy = false) =>
    found.push({ path: resolve(path, specifier), typeOnly, isLazy });
  const allTypes = (entries: { isType: boolean }[]) =>
    entries.length > 0 && entries.every((entry) => entry.isType);

  for (const { moduleRequest, entries } of parsed.module.staticImports)
    add(moduleRequest.value, allTypes(entries));
  for (const { entries } of parsed.module.staticExports)
    for (const { moduleRequest, isType } of entries) if (moduleRequest) add(moduleRequest.value, isType);
  // Only these need the whole syntax tree, which takes longer to get.
  if (source.includes('import('))
    new Visitor({
      ImportExpression({ source }) {
        if (source.type === 'Literal') add(String(source.value), false, true);
      },
      TSImportType({ source }) {
        add(source.value, true);
      },
    }).visit(parsed.program);
  for (const [, pattern = ''] of source.matchAll(/import\.meta\.glob\(\s*'(.+?)'/g))
    for (const file of files) if (posix.matchesGlob(file, resolve(path, pattern))) add(file, false);
  return found;
}

function resolve(from: string, specifier: string): string {
  if (specifier.startsWith('.')) return posix.join(dirname(from), specifier);
  const [scope, name, ...rest] = specifier.split('/');
  return scope === '@corvane'
    ? ['packages', name, ...(rest.length ? rest : ['index.ts'])].join('/')
    : specifier;
}

/** Follows all imports, also those of types; each cycle is told once, from where it was met first. */
function cyclesIn(graph: ReadonlyMap<string, Import[]>): string[] {
  const cycles: string[] = [];
  const done = new Set<string>();
  const visit = (path: string, trail: string[]) => {
    if (trail.includes(path)) {
      cycles.push(`Import cycle: ${[...trail.slice(trail.indexOf(path)), path].join(' → ')}`);
    } else if (!done.has(path)) {
      // A file can ask for its own type.
      for (const next of graph.get(path) ?? [])
        if (!next.typeOnly || next.path !== path) visit(next.path, [...trail, path]);
      done.add(path);
    }
  };
  for (const path of graph.keys()) visit(path, []);
  return cycles;
}

if (import.meta.main) {
  const broken = brokenRules(root);
  for (const line of broken) console.log(line);
  process.exitCode = broken.length ? 1 : 0;
}
