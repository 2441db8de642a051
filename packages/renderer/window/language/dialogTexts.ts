import type { Texts } from './locales.ts';

/** What the language dialog says. */
export const dialogTexts = {
  'locale.title': {
    en: 'Language and region',
    hi: 'भाषा और क्षेत्र',
    es: 'Idioma y región',
    ja: '言語と地域',
  },
  'locale.description': {
    en: 'Choose the language used by the primary navigation, sidebar and command center. Untranslated feature-specific text falls back to English.',
    hi: 'मुख्य नेविगेशन, साइडबार और कमांड सेंटर की भाषा चुनें। अनुवाद न होने पर अंग्रेज़ी दिखाई जाएगी।',
    es: 'Elige el idioma de la navegación principal, la barra lateral y el centro de control. El texto no traducido usa inglés.',
    ja: 'メインナビゲーション、サイドバー、コマンドセンターの言語を選択します。未翻訳のテキストは英語になります。',
  },
  'locale.interface': {
    en: 'Interface language',
    hi: 'इंटरफ़ेस भाषा',
    es: 'Idioma de la interfaz',
    ja: '表示言語',
  },
  'locale.saved': {
    en: 'Language preference is saved on this device.',
    hi: 'भाषा की पसंद इस डिवाइस पर सहेजी जाती है।',
    es: 'La preferencia se guarda en este dispositivo.',
    ja: '言語設定はこのデバイスに保存されます。',
  },
  'locale.close': { en: 'Close', hi: 'बंद करें', es: 'Cerrar', ja: '閉じる' },
} satisfies Texts;
