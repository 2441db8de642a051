import { parseNodeDependencies } from '@corvane/bridge/lambda/declaredPackages.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { nodeBuiltinModules, pythonStdlibModules } from './standardModules.ts';

/** What the runtime or AWS's layer has, and the name that a handler gets behind an adapter. */
const pythonProvided = new Set(['boto3', 'botocore', 's3transfer', 'aws_lambda_powertools', 'app']);

/** Packages that are not called as what is imported of them. Strangers own some of the names that are. */
const pythonPackageForImport: Record<string, string> = {
  attr: 'attrs',
  bs4: 'beautifulsoup4',
  Crypto: 'pycryptodome',
  cv2: 'opencv-python-headless',
  dateutil: 'python-dateutil',
  docx: 'python-docx',
  dotenv: 'python-dotenv',
  ffmpeg: 'ffmpeg-python',
  fitz: 'pymupdf',
  jose: 'python-jose',
  jwt: 'pyjwt',
  magic: 'python-magic',
  MySQLdb: 'mysqlclient',
  nacl: 'pynacl',
  OpenSSL: 'pyopenssl',
  pdfminer: 'pdfminer.six',
  PIL: 'pillow',
  pptx: 'python-pptx',
  psycopg2: 'psycopg2-binary',
  skimage: 'scikit-image',
  sklearn: 'scikit-learn',
  slugify: 'python-slugify',
  yaml: 'pyyaml',
};

/** The packages that a handler needs besides what its runtime has. */
export function findImportedPackages(code: string, runtime: string): string[] {
  const packages = isPythonRuntime(runtime) ? pythonPackages(code) : nodePackages(code);
  return [...new Set(packages)].sort();
}

function pythonPackages(code: string): string[] {
  return Array.from(code.matchAll(/^\s*(?:from|import)\s+([A-Za-z_]\w*)/gm), ([, name]) => name!)
    .filter((name) => !pythonStdlibModules.has(name) && !pythonProvided.has(name))
    .map((name) => (Object.hasOwn(pythonPackageForImport, name) ? pythonPackageForImport[name]! : name));
}

/** Imports of types alone, which are gone before the handler runs. */
const typeImports =
  /\b(?:import|export)\s+(?:type\s[^'"]*?|\{(?:\s*type\s+[\w$]+(?:\s+as\s+[\w$]+)?\s*,?)+\s*\}\s*)from\s*(['"])[^'"\n]*\1/g;
const specifiers =
  /\bfrom\s*(['"])([^'"\n]+)\1|\brequire\(\s*(['"])([^'"\n]+)\3\s*\)|\bimport\s+(['"])([^'"\n]+)\5/g;

function nodePackages(code: string): string[] {
  return Array.from(
    code.replace(typeImports, '').matchAll(specifiers),
    (found) => found[2] ?? found[4] ?? found[6]!,
  )
    .filter((specifier) => !/^(\.|node:)/.test(specifier))
    .map((specifier) => specifier.split('/', specifier.startsWith('@') ? 2 : 1).join('/'))
    .filter((name) => !nodeBuiltinModules.has(name) && !/^@(aws-sdk|aws-lambda-powertools)\//.test(name));
}

/** The names that were declared, as `findImportedPackages` has them. A broken package.json declares nothing. */
export function parseDeclaredDependencies(declared: string, runtime: string): Set<string> {
  const lines = declared.split(/\r?\n/).map((line) => line.trim());
  if (isPythonRuntime(runtime)) {
    const names = lines.map((line) => line.split(/[\s[<>=!~;]/, 1)[0]!);
    return new Set(names.filter((name) => name && !name.startsWith('#')).map(asPipHasIt));
  }
  if (declared.trim().startsWith('{')) return new Set(Object.keys(dependenciesIn(declared) ?? {}));
  const packages = lines.map((line) => line.replace(/#.*/, '').trim()).filter(Boolean);
  return new Set(packages.map((line) => line.replace(/(?!^)@[^@]*$/, '')));
}

/** What a handler imports and nobody has declared. */
export function findUndeclaredPackages(code: string, runtime: string, declared: string): string[] {
  const known = parseDeclaredDependencies(declared, runtime);
  const nameOf = isPythonRuntime(runtime) ? asPipHasIt : (name: string) => name;
  return findImportedPackages(code, runtime).filter((name) => !known.has(nameOf(name)));
}

/** The declared text with these packages in it. */
export function declarePackages(declared: string, names: readonly string[]): string {
  const dependencies = declared.trim().startsWith('{') && dependenciesIn(declared);
  if (dependencies) {
    const added = Object.fromEntries(names.map((name) => [name, 'latest']));
    const whole = { ...JSON.parse(declared), dependencies: { ...dependencies, ...added } };
    return JSON.stringify(whole, null, 2);
  }
  return [declared.trimEnd(), ...names].filter(Boolean).join('\n').concat('\n');
}

const asPipHasIt = (name: string) => name.toLowerCase().replaceAll('_', '-');

function dependenciesIn(packageJson: string): Record<string, string> | undefined {
  try {
    return parseNodeDependencies(packageJson);
  } catch {
    return undefined;
  }
}
