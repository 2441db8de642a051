import { useStore } from 'zustand';
import { localeStore } from './localeStore.ts';
import type { Locale } from './locales.ts';
import { type TextKey, translate } from './translate.ts';

interface Translation {
  locale: Locale;
  /** The text in the interface's language. */
  t(key: TextKey, params?: Record<string, string | number>): string;
}

/** The interface's language and its texts; the component follows when the user changes it. */
export function useTranslation(): Translation {
  const locale = useStore(localeStore, (state) => state.locale);
  return { locale, t: (key, params) => translate(locale, key, params) };
}
