import { createStore, useStore } from 'zustand';
import { keepOnDevice } from '../../web-storage/deviceStorage.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { isTheme, type Theme } from './themes.ts';

const key = 'theme';

const themeStore = createStore<{ theme: Theme }>()(() => ({ theme: 'light' }));

// As soon as this file is loaded, so that nothing is ever painted in the other theme.
const stored = localStorage.getItem(key);
setTheme(isTheme(stored) ? stored : 'light', false);

subscribeWindowEvent('mirelo:set-theme', (asked) => {
  if (isTheme(asked)) setTheme(asked);
});

/** The user's choice of theme and how to change it. */
export function useTheme(): { theme: Theme; setTheme(theme: Theme): void } {
  const theme = useStore(themeStore, (state) => state.theme);
  return { theme, setTheme };
}

/** Takes the theme and keeps it on this device. What the operating system has is asked now and not followed later. */
function setTheme(theme: Theme, isAnimated = true): void {
  themeStore.setState({ theme });
  keepOnDevice(key, theme);

  const { classList } = document.documentElement;
  const systemScheme = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
  const scheme = theme === 'system' ? systemScheme : theme;
  const change = () => {
    // Another may have been chosen before the transition began.
    if (themeStore.getState().theme !== theme) return;
    classList.remove('light', 'dark');
    classList.add(scheme);
  };
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
  if (!isAnimated || isCalm || classList.contains(scheme)) change();
  // A window that is not in sight changes without the transition.
  else document.startViewTransition(change).ready.catch(() => {});
}
