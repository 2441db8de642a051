/*
 * Gives the text of one documentation page as plain data: sections with a heading and content,
 * some with steps and tips, then the ids of related pages. Search goes through the title,
 * headings, contents, steps and tips. Links reach a section by the slug of its heading, so “Signed
 * Delivery and Edge Functions” is reached as signed-delivery-and-edge-functions, and a new wording
 * breaks links to the old one.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * A name in curly quotes, such as “New environment” or “Deploy”, has to stand in the window's
 * sources with the same capitals, as the registry test looks there for the quoted names of every
 * registered page. When a button is renamed, it must change here, too.
 */
export const powerhousePublish: DocsPageText = {
  id: 'powerhouse-publish',
  title: 'Publish Pipeline: Folder to Live Site',
  sections: [
    {
      heading: 'Deployment Architecture',
      content:
        'Your build makes a folder, the bucket keeps it privately, and CloudFront shows it to the world. An environment ties the three together. Make one for trying out and one for visitors.',
    },
    {
      heading: 'Preview and Deploy',
      content: 'Only what has changed is sent. The bucket needs a CloudFront distribution first.',
      steps: [
        'Open Build and there “Publish”.',
        'Press “New environment”, and name the folder and the distribution.',
        'Build your site as always.',
        'Press “Preview changes”.',
        'Read what is new, changed and deleted.',
        'Press “Deploy”.',
        'Open the site in your browser after a minute or two, and look.',
      ],
      tips: [
        'Pages come after the pictures and styles that they need, so no visitor meets half a site.',
        'Is much deleted that you still need? Then the folder is the wrong one, or the build has failed.',
        'A deploy that broke off is finished by the next one.',
      ],
    },
    {
      heading: 'Incremental Invalidations',
      content:
        'CloudFront would go on showing its old copies. After a deploy it is told which paths have changed, and only these. That saves money, and keeps the site fast.',
    },
    {
      heading: 'Cache Behavior Visualizer',
      content:
        'It shows which rule counts for which path and how long copies are kept. “Cache misses” reads the logs of the last day and says why a page did not come from the cache. Logs have to be switched on for that.',
    },
    {
      heading: 'Signed Delivery and Edge Functions',
      content:
        '“Signed links and cookies” let somebody see what is not for everybody. Your private key is read for that, and kept nowhere. “CloudFront Functions” look at each request before the cache does: test one before you publish it, as all visitors meet it at once.',
    },
  ],
  relatedPages: ['folder-sync-overview', 'creating-distribution', 'managing-distributions', 'static-website'],
};
