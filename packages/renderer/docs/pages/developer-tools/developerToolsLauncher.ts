/*
 * Supplies the help text for the menu that leads to the tools for developers.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The pages on the diff tool and the URI builder begin their steps with this same menu, so
 * renaming it affects their text too.
 */
export const developerToolsLauncher: DocsPageText = {
  id: 'developer-tools-launcher',
  title: 'Developer Tools',
  sections: [
    {
      heading: 'Overview',
      content:
        'One menu for the tools of those who build something on S3. Choose “Developer tools” in the menu “More” of the object browser.',
    },
    {
      heading: 'What Is in It',
      content:
        '“Diff Tool” compares, “Two-Pane Sync” makes two places alike, “URI Builder” writes addresses, and “Lambda Builder” makes functions for new files.',
      tips: ['The command palette opens each of them directly.'],
    },
  ],
  relatedPages: ['s3-diff', 'lambda-builder', 'cross-bucket-ops', 's3-uri-builder'],
};
