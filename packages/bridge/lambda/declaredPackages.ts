const npmName = /^(@[a-z\d~-][a-z\d._~-]*\/)?[a-z\d~-][a-z\d._~-]*$/;
const npmVersion = /^[\w.^~<>=*|\s-]+$/;

/** Reads which packages a handler for Node.js needs: a package.json, or one package on each line. Answers their versions. */
export function parseNodeDependencies(text: string): Record<string, string> {
  if (text.trim().startsWith('{')) return dependenciesOf(JSON.parse(text));
  const versions = new Map<string, string>();
  for (const line of text.split(/\r?\n/)) {
    const dependency = line.replace(/#.*/, '').trim();
    if (!dependency) continue;
    const at = dependency.lastIndexOf('@');
    const name = checkNpmName(at > 0 ? dependency.slice(0, at) : dependency);
    const version = at > 0 ? dependency.slice(at + 1) : 'latest';
    if (!npmVersion.test(version)) throw new Error(`Invalid version for ${name}: ${version}`);
    versions.set(name, version);
  }
  return Object.fromEntries(versions);
}

function dependenciesOf({ dependencies = {} }: { dependencies?: unknown }): Record<string, string> {
  if (typeof dependencies !== 'object' || !dependencies || Array.isArray(dependencies))
    throw new Error('package.json dependencies must be an object.');
  Object.keys(dependencies).forEach(checkNpmName);
  return dependencies as Record<string, string>;
}

function checkNpmName(name: string): string {
  if (!npmName.test(name)) throw new Error(`Invalid npm package name: ${name}`);
  return name;
}

const nameAndExtras = /^[A-Za-z\d][\w.-]*\s*(\[[A-Za-z\d,._-]*\])?/;
const versions = /\s*[<>=!~]=?\s*[A-Za-z\d.*+!-]+\s*,?/g;

/** Reads which packages a handler in Python needs. What could make pip do something else is refused. */
export function parsePythonRequirements(text: string): string[] {
  const lines = text.split(/\r?\n/).map((line) => line.replace(/(^|\s)#.*/, '').trim());
  const requirements = lines.filter(Boolean);
  for (const line of requirements) {
    if (line.startsWith('-')) throw new Error(`pip options are not supported in requirements: ${line}`);
    if (!isRequirement(line)) throw new Error(`Unsupported requirement line: ${line}`);
  }
  return requirements;
}

/** Whether it is nothing but a name, extras, versions, and behind a ";" the computers that it is for. */
function isRequirement(line: string): boolean {
  const what = line.split(';', 1)[0]!;
  return nameAndExtras.test(what) && !what.replace(nameAndExtras, '').replace(versions, '').trim();
}

export function requirementName(requirement: string): string {
  return requirement.split(/[\s[<>=!~;]/, 1)[0]!;
}
