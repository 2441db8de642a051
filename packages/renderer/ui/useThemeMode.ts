import { useSyncExternalStore } from 'react';

const root = document.documentElement;

function watchClass(changed: () => void): () => void {
  const observer = new MutationObserver(changed);
  observer.observe(root, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}

/** Which theme the window shows now, for parts that styles alone cannot reach. */
export function useThemeMode(): { isDark: boolean; theme: 'dark' | 'light' } {
  const isDark = useSyncExternalStore(watchClass, () => root.classList.contains('dark'));
  return { isDark, theme: isDark ? 'dark' : 'light' };
}
