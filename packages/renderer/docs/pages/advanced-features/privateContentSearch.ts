/*
 * Help text for searching by the words inside text files instead of by file names, from building
 * the index to what the index keeps.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Whole-word matching and the hashed index belong together: a hash of a complete word says nothing
 * about its parts, so a search for “port” does not find “report”. If matching or storage changes,
 * the sections on searching and on privacy both need another look.
 */
export const privateContentSearch: DocsPageText = {
  id: 'private-content-search',
  title: 'Private Content Search',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'You remember a word in a text, and not its name. Other searches look at names only. Choose “Private content search” in the menu “More”.',
    },
    {
      heading: 'Indexing a Folder',
      content:
        'Press “Look for text files”, then index them. The first step lists the folder, the second reads each text once. You see the cost of each before it begins.',
    },
    {
      heading: 'Searching',
      content:
        'Type whole words. A file is found when it has all of them. Parts of words, and words in another form, are not found.',
    },
    {
      heading: 'Keeping It Fresh',
      content:
        'The index is as old as the last time you updated it. “Update index” reads only what has changed.',
    },
    {
      heading: 'What Stays Private',
      content:
        'The index has no words in it, only hashes made with a key of this computer. Neither your texts nor your questions are kept.',
    },
  ],
  relatedPages: [
    'client-side-encrypted-vaults',
    'cost-permission-preflight',
    'global-search',
    'security-control-center',
  ],
};
