/*
 * Supplies the help text on putting CloudFront in front of a bucket, from the first click to a
 * custom domain.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * CloudFront accepts Certificate Manager certificates from us-east-1 alone, so the bucket's Region
 * does not matter there. The warning about dots comes from the S3 wildcard certificate, which
 * covers a single label: my-site matches it, my.site does not.
 */
export const creatingDistribution: DocsPageText = {
  id: 'creating-distribution',
  title: 'Creating a CloudFront Distribution',
  sections: [
    {
      heading: 'Overview',
      content:
        'It gives a bucket a fast address with HTTPS, while the bucket itself stays private. Making one is free, and you pay for what visitors load.',
    },
    {
      heading: 'Making One',
      content: 'It takes some minutes until the address answers.',
      steps: [
        'Open the CloudFront view and press “Create Distribution”.',
        'Choose “S3 Bucket” and then the bucket.',
        'Leave “Use Origin Access Control (OAC) — recommended” on.',
        'Press “Create”.',
      ],
    },
    {
      heading: 'Domains of Your Own',
      content:
        "They need a certificate from AWS Certificate Manager, made in us-east-1, whatever Region your bucket is in. Then point the domain to the distribution's address at your DNS provider.",
      tips: ["If the bucket's name has a dot, CloudFront cannot reach it safely. Use another bucket."],
    },
  ],
  relatedPages: ['viewing-distributions', 'managing-distributions'],
};
