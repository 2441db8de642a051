/** So many windows open small in one run of the browser; those after them open as an earlier one was left. */
const count = 200;
const host = 'corvane';

/** Where an application window was left. */
interface Placement {
  right: number;
  bottom: number;
  work_area_right?: number;
  work_area_bottom?: number;
}

interface Preferences {
  browser?: { app_window_placement?: Record<string, Placement> };
}

/** The addresses that small windows open with. Nobody answers there: a window's own page takes their place. */
export const smallAddresses = `https://${host}/*`;

/** The address that opens the run's window of this number small, in a corner of the screen. */
export const smallAddress = (number: number) => `https://${host}/${number % count}`;

/** What the first comment of a document says whose window opens small. */
export const smallDocument = 'small';

/**
 * The browser's preferences, with places for the small windows. It shows a window before there is anything to see in
 * it, and where one of the same host and path was left.
 */
export function placeSmallWindows({ browser, ...others }: Preferences): Preferences {
  const names = Array.from({ length: count }, (_, number) => `${host}_/${number}`);
  names.push(`_text/html,%3C!--${smallDocument}`);
  const kept = Object.entries(browser?.app_window_placement ?? {}).filter(([name]) => !names.includes(name));
  const screen = kept.at(-1)?.[1];
  const [right, bottom] = [screen?.work_area_right ?? 10_000, screen?.work_area_bottom ?? 10_000];
  const corner = { ...screen, left: right - 1, top: bottom - 1, right, bottom, maximized: false };
  const small = names.map((name) => [name, corner] as const);
  return {
    ...others,
    browser: { ...browser, app_window_placement: Object.fromEntries([...kept, ...small]) },
  };
}
