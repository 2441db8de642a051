/** Tells whether a path below the folder matches; its last segment comes with it. */
export type PathTest = (path: string, name: string) => boolean;

/**
 * Reads a pattern. Without a slash it is for names at every depth, otherwise for whole paths. "*" stands for any text, also with
 * slashes, and "?" for one character. "**" stands for folders, once in a pattern. All else stands for itself.
 */
export function minimatch(pattern: string): PathTest {
  const matches = testOf(pattern);
  return (path, name) => path === pattern || matches(path, name);
}

function testOf(pattern: string): PathTest {
  const [before = '', after = '', ...more] = pattern.split('**');
  if (pattern.includes('**') && !more.length)
    return acrossFolders(before.replace(/\/$/, ''), after.replace(/^\//, ''));
  const matches = matchGlob(pattern);
  return pattern.includes('/') ? matches : (_path, name) => matches(name);
}

function acrossFolders(folder: string, end: string): PathTest {
  const isInside = (path: string) => !folder || path === folder || path.startsWith(`${folder}/`);
  if (!end) return isInside;
  const matches = matchGlob(end);
  if (!folder) return (path, name) => matches(name) || matches(path);
  return (path) => {
    if (!isInside(path)) return false;
    const rest = path.slice(folder.length + 1);
    return matches(rest) || rest.endsWith(`/${end}`) || matches(rest.slice(rest.lastIndexOf('/') + 1));
  };
}

function matchGlob(pattern: string): (text: string) => boolean {
  if (!/[*?]/.test(pattern)) return (text) => text === pattern;
  const parts = pattern.split(/(\*+|\?)/).map((part, index) => {
    if (index % 2 === 0) return RegExp.escape(part);
    return part === '?' ? '.' : '.*';
  });
  const whole = new RegExp(`^${parts.join('')}$`, 'u');
  return (text) => whole.test(text);
}
