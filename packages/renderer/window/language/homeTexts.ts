import type { Texts } from './locales.ts';

/** What Home says in its header and on its quick actions. */
export const homeTexts = {
  'home.eyebrow': { en: 'Command Center', hi: 'कमांड सेंटर', es: 'Centro de control', ja: 'コマンドセンター' },
  'home.title': {
    en: 'Everything in Corvane',
    hi: 'Corvane में सब कुछ',
    es: 'Todo en Corvane',
    ja: 'Corvane のすべて',
  },
  'home.description': {
    en: 'Start a common task, continue with the selected bucket, or discover every capability by workspace.',
    hi: 'कोई आम काम शुरू करें, चुने हुए बकेट के साथ आगे बढ़ें, या हर सुविधा को वर्कस्पेस के अनुसार देखें।',
    es: 'Inicia una tarea habitual, continúa con el bucket seleccionado o descubre cada función por espacio de trabajo.',
    ja: 'よく使う作業を始めたり、選択中のバケットで続けたり、ワークスペースごとにすべての機能を探したりできます。',
  },
  'home.quickActions': {
    en: 'Quick actions',
    hi: 'त्वरित कार्य',
    es: 'Acciones rápidas',
    ja: 'クイックアクション',
  },
  'home.quickActionsDescription': {
    en: 'The most common entry points across all workspaces.',
    hi: 'सभी वर्कस्पेस के सबसे ज़्यादा इस्तेमाल होने वाले रास्ते।',
    es: 'Los accesos más habituales de todos los espacios de trabajo.',
    ja: 'すべてのワークスペースでよく使う入り口です。',
  },
  'action.browse': {
    en: 'Browse files',
    hi: 'फ़ाइलें ब्राउज़ करें',
    es: 'Explorar archivos',
    ja: 'ファイルを見る',
  },
  'action.upload': { en: 'Upload', hi: 'अपलोड करें', es: 'Subir', ja: 'アップロード' },
  'action.security': {
    en: 'Review security',
    hi: 'सुरक्षा की समीक्षा करें',
    es: 'Revisar la seguridad',
    ja: 'セキュリティを確認',
  },
  'action.athena': {
    en: 'Query with Athena',
    hi: 'Athena से क्वेरी करें',
    es: 'Consultar con Athena',
    ja: 'Athena でクエリ',
  },
  'action.cloudfront': {
    en: 'Open CloudFront',
    hi: 'CloudFront खोलें',
    es: 'Abrir CloudFront',
    ja: 'CloudFront を開く',
  },
  'action.events': {
    en: 'Event pipelines',
    hi: 'इवेंट पाइपलाइन',
    es: 'Flujos de eventos',
    ja: 'イベントパイプライン',
  },
  'action.compatible': {
    en: 'S3-compatible',
    hi: 'S3-संगत',
    es: 'Compatible con S3',
    ja: 'S3 互換',
  },
  'action.protocols': { en: 'SFTP / WebDAV / FTPS' },
} satisfies Texts;
