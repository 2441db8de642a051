/*
 * Help text on the daily storage figures that AWS collects for a whole account.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The tip keeps new users from taking an empty dashboard for a fault, as first figures may take 48
 * hours.
 */
export const storageLens: DocsPageText = {
  id: 'storage-lens',
  title: 'S3 Storage Lens',
  sections: [
    {
      heading: 'What It Is',
      content:
        'AWS counts the storage of a whole account once a day: how much, how many files, in how many buckets. Press the three dots in the top bar and choose “Storage Lens”. The default dashboard is free.',
    },
    {
      heading: 'Dashboards',
      content: 'You can make further ones, for some buckets or Regions.',
      tips: ['The first figures take up to 48 hours. Advanced metrics are billed by the number of files.'],
    },
  ],
  relatedPages: ['aws-audit-evidence', 'metrics-analytics'],
};
