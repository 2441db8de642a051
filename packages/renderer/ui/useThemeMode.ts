import { useSyncExternalStore } from 'react';

function watchClass(changed: () => void): () => void {
  const observer = new MutationObserver(changed);
  observer.observe(document.documentElement, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}

/** Which theme the window shows now, for parts that styles alone cannot reach. */
export function useThemeMode(): { isDark: boolean; theme: 'dark' | 'light' } {
  const isDark = useSyncExternalStore(watchClass, hasDarkClass);
  return { isDark, theme: isDark ? 'dark' : 'light' };
}

const hasDarkClass = () => document.documentElement.classList.contains('dark');
