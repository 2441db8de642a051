/** What the browser inherits of this program's environment: all but the keys that are there for the program alone. */
export function browserEnvironment(env = process.env, platform = process.platform): NodeJS.ProcessEnv {
  const inherited = Object.entries(env).filter(([name]) => !/^(AWS|CORVANE)_/i.test(name));
  return { ...Object.fromEntries(inherited), ...(platform === 'linux' && utf8Locale(env)) };
}

/** On Linux the browser reads the names of dropped files by the locale, and loses what that cannot say. */
function utf8Locale(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const locale = env.LC_ALL || env.LC_CTYPE || env.LANG || '';
  return /utf-?8/i.test(locale) ? {} : { LC_ALL: '', LC_CTYPE: 'C.UTF-8' };
}

/** Fails with what the user can do where no window can be shown; the browser itself would end without a word. */
export function requireScreen(env = process.env, platform = process.platform): void {
  if (platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY) return;
  throw new Error(
    'There is no screen to show a window on. Start Corvane from a desktop session, or set DISPLAY or WAYLAND_DISPLAY.',
  );
}
