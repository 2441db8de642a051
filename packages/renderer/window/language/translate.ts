import { costTexts } from './costTexts.ts';
import { dialogTexts } from './dialogTexts.ts';
import { homeTexts } from './homeTexts.ts';
import type { Locale, Texts } from './locales.ts';
import { sidebarTexts } from './sidebarTexts.ts';

const texts = { ...costTexts, ...dialogTexts, ...homeTexts, ...sidebarTexts };

export type TextKey = keyof typeof texts;

/** The text in this language, or else in English, with each `{name}` replaced by the parameter of that name. */
export function translate(locale: Locale, key: string, params: Record<string, string | number> = {}): string {
  const text = Object.hasOwn(texts, key) ? (texts as Texts)[key]! : { en: key };
  return (text[locale] ?? text.en).replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(params, name) ? String(params[name]) : placeholder,
  );
}
