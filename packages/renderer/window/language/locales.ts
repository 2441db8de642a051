/** The languages of the interface, in the order in which they are offered. */
export const supportedLocales = [
  { id: 'en', label: 'English', nativeLabel: 'English' },
  { id: 'hi', label: 'Hindi', nativeLabel: 'हिन्दी' },
  { id: 'es', label: 'Spanish', nativeLabel: 'Español' },
  { id: 'ja', label: 'Japanese', nativeLabel: '日本語' },
] as const;

export type Locale = (typeof supportedLocales)[number]['id'];

/** The interface's language for a language tag such as "es-MX". */
export function localeOf(tag: string): Locale {
  return supportedLocales.find(({ id }) => tag.toLowerCase().startsWith(id))?.id ?? 'en';
}

/** Texts by their keys; what has no translation is shown in English. */
export type Texts = Record<string, { en: string } & Partial<Record<Locale, string>>>;
