/*
 * Help text on serving web pages straight from a bucket, from creating it to finding the address
 * of the site.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The overview states the price of this way, public files and no HTTPS, before the steps begin, so
 * that a reader can turn to CloudFront in time. The quoted labels in the steps repeat the wording
 * of the controls and have to follow it when one is renamed.
 */
export const staticWebsite: DocsPageText = {
  id: 'static-website',
  title: 'Static Website Hosting',
  sections: [
    {
      heading: 'Overview',
      content:
        'A bucket can serve web pages by itself, without a server of yours. All files in it are public then, so give the site a bucket of its own. The address has no HTTPS. For that, leave the bucket private and put CloudFront in front of it.',
    },
    {
      heading: 'Setting It Up',
      content: '“Enable Static Website Hosting” does all of it when you create the bucket.',
      steps: [
        'Press “Create New Bucket”.',
        'Open “Static Website”, and switch on “Enable Static Website Hosting”.',
        'Name the “Index Document”, usually index.html, and one for errors.',
        'Press “Create Bucket”, confirm that all may read it, and upload your pages.',
      ],
    },
    {
      heading: 'Website URL',
      content:
        '“Copy website URL” in the menu “More” has the address of the site. It differs from that of a file.',
      tips: [
        '“403” instead of your page means that it is not public, or that the index document has another name.',
      ],
    },
  ],
  relatedPages: ['creating-bucket', 'cors-config', 'creating-distribution'],
};
