import type { Texts } from './locales.ts';

/** What the cost estimate of a bucket says. */
export const costTexts = {
  'sidebar.cost.title': {
    en: 'Bucket cost estimate',
    hi: 'बकेट की लागत का अनुमान',
    es: 'Estimación de costes del bucket',
    ja: 'バケットのコストの見積もり',
  },
  'sidebar.cost.unavailable': {
    en: 'Cost data is unavailable for this bucket.',
    hi: 'इस बकेट के लिए लागत का डेटा उपलब्ध नहीं है।',
    es: 'No hay datos de costes disponibles para este bucket.',
    ja: 'このバケットのコストデータは利用できません。',
  },
  'sidebar.cost.notRenewed': {
    en: 'The estimate could not be calculated again.',
    hi: 'अनुमान दोबारा नहीं लगाया जा सका।',
    es: 'No se pudo volver a calcular la estimación.',
    ja: '見積もりを再計算できませんでした。',
  },
  'sidebar.cost.awsOnly': {
    en: 'The estimate knows AWS only.',
    hi: 'यह अनुमान केवल AWS के लिए है।',
    es: 'La estimación solo conoce AWS.',
    ja: '見積もりは AWS のみに対応しています。',
  },
  'sidebar.cost.awsOnlyDetail': {
    en: 'What storage costs on this server, only its provider can tell.',
    hi: 'इस सर्वर पर स्टोरेज की लागत केवल इसका प्रदाता बता सकता है।',
    es: 'Solo el proveedor de este servidor puede decir cuánto cuesta el almacenamiento.',
    ja: 'このサーバーのストレージ料金は、プロバイダーにご確認ください。',
  },
  'sidebar.cost.calculating': {
    en: 'Calculating estimate…',
    hi: 'अनुमान लगाया जा रहा है…',
    es: 'Calculando la estimación…',
    ja: '見積もりを計算中…',
  },
  'sidebar.cost.monthly': { en: 'Monthly Cost', hi: 'मासिक लागत', es: 'Coste mensual', ja: '月額コスト' },
  'sidebar.cost.noMetrics': {
    en: "AWS hasn't published storage metrics for this bucket yet.",
    hi: 'AWS ने इस बकेट के स्टोरेज मेट्रिक अभी प्रकाशित नहीं किए हैं।',
    es: 'AWS aún no ha publicado las métricas de almacenamiento de este bucket.',
    ja: 'AWS はこのバケットのストレージメトリクスをまだ公開していません。',
  },
  'sidebar.cost.noMetricsDetail': {
    en: '{metric} is reported once per day with a 24–48h lag — newly created buckets read $0 until the first publish lands.',
    hi: '{metric} दिन में एक बार, 24–48 घंटे की देरी से आता है — नए बकेट पहले प्रकाशन तक $0 दिखाते हैं।',
    es: '{metric} se publica una vez al día con un retraso de 24–48 h: los buckets recién creados muestran 0 $ hasta la primera publicación.',
    ja: '{metric} は 1 日 1 回、24～48 時間遅れで報告されます。作成直後のバケットは、最初の公開まで $0 と表示されます。',
  },
  'sidebar.cost.staleNote': {
    en: 'Estimate is based on CloudWatch data from {age}. Recent uploads or deletions may not be reflected.',
    hi: 'अनुमान {age} के CloudWatch डेटा पर आधारित है। हाल के अपलोड या हटाई गई फ़ाइलें इसमें शामिल नहीं हो सकती हैं।',
    es: 'La estimación se basa en datos de CloudWatch de {age}. Puede que no refleje cargas o eliminaciones recientes.',
    ja: '見積もりは{age}の CloudWatch データに基づいています。最近のアップロードや削除は反映されていない場合があります。',
  },
  'sidebar.cost.freshNote': {
    en: 'CloudWatch reading from {age}',
    hi: '{age} की CloudWatch रीडिंग',
    es: 'Lectura de CloudWatch de {age}',
    ja: '{age}の CloudWatch の値',
  },
  'sidebar.cost.freshLag': {
    en: 'daily metric, expect a 24–48h lag.',
    hi: 'दैनिक मेट्रिक, 24–48 घंटे की देरी संभव है।',
    es: 'métrica diaria, con un retraso de 24–48 h.',
    ja: '1 日 1 回のメトリクスのため、24～48 時間の遅れがあります。',
  },
  'sidebar.cost.ageUnderHour': {
    en: '<1h ago',
    hi: '1 घंटे से कम पहले',
    es: 'hace menos de 1 h',
    ja: '1 時間以内',
  },
  'sidebar.cost.ageHours': {
    en: '{hours}h ago',
    hi: '{hours} घंटे पहले',
    es: 'hace {hours} h',
    ja: '{hours} 時間前',
  },
  'sidebar.cost.ageDays': {
    en: '{days}d ago',
    hi: '{days} दिन पहले',
    es: 'hace {days} d',
    ja: '{days} 日前',
  },
  'sidebar.cost.storageOnly': {
    en: 'Storage charges only — excludes requests, retrieval, transfer, and Intelligent-Tiering monitoring fees.',
    hi: 'केवल स्टोरेज शुल्क — अनुरोध, डेटा वापसी, ट्रांसफ़र और Intelligent-Tiering निगरानी शुल्क शामिल नहीं हैं।',
    es: 'Solo cargos de almacenamiento: no incluye solicitudes, recuperación, transferencia ni supervisión de Intelligent-Tiering.',
    ja: 'ストレージ料金のみです。リクエスト、取り出し、転送、Intelligent-Tiering のモニタリング料金は含まれません。',
  },
  'sidebar.cost.totalSize': { en: 'Total Size', hi: 'कुल आकार', es: 'Tamaño total', ja: '合計サイズ' },
  'sidebar.cost.region': { en: 'Region', hi: 'क्षेत्र', es: 'Región', ja: 'リージョン' },
  'sidebar.cost.metricDate': {
    en: 'AWS metric date',
    hi: 'AWS मेट्रिक की तारीख',
    es: 'Fecha de la métrica de AWS',
    ja: 'AWS メトリクスの日時',
  },
  'sidebar.cost.calculated': { en: 'Calculated', hi: 'गणना का समय', es: 'Calculado', ja: '計算日時' },
} satisfies Texts;
