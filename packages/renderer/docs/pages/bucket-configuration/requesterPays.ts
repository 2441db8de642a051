/*
 * Help text on buckets whose downloads are charged to the reader.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The second section speaks to the visitor, not the owner. Consent lasts only until signing out or
 * closing the program, so a “403” can return at the next start.
 */
export const requesterPays: DocsPageText = {
  id: 'requester-pays',
  title: 'Requester Pays',
  sections: [
    {
      heading: 'Overview',
      content:
        'Whoever downloads pays for it, not the owner of the bucket. It is for large public data. Anonymous visitors are shut out by it, as AWS has nobody to bill.',
    },
    {
      heading: 'Using Such a Bucket',
      content:
        'If a bucket of others refuses you with “403”, open “Advanced features” and the tab “Requester Pays”. “Accept requester charges in Corvane” adds your consent to each request, until you sign out or close the program.',
    },
  ],
  relatedPages: ['transfer-acceleration', 'bucket-cost'],
};
