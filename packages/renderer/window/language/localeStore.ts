import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';
import { type Locale, localeOf } from './locales.ts';

interface LocaleState {
  locale: Locale;
  setLocale(locale: Locale): void;
}

/** The language of the interface, kept on this device. The first start takes the browser's. */
export const localeStore = createStore<LocaleState>()(
  persist(
    (set) => ({
      locale: localeOf(navigator.language),
      setLocale(locale) {
        set({ locale });
        declareLanguage(locale);
      },
    }),
    {
      name: 'mirelo:locale',
      storage: deviceStorage(),
      merge: (stored, current) => {
        const { locale } = Object(stored) as { locale?: unknown };
        return { ...current, locale: typeof locale === 'string' ? localeOf(locale) : current.locale };
      },
      onRehydrateStorage:
        ({ locale }) =>
        (loaded) =>
          declareLanguage(loaded?.locale ?? locale),
    },
  ),
);

/** Tells screen readers, fonts and spell checkers which language the page has. */
function declareLanguage(locale: Locale): void {
  document.documentElement.lang = locale;
  document.documentElement.dir = 'ltr';
}
