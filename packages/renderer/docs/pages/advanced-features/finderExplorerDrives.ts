/*
 * Help text about bucket drives in Finder and Explorer, which opens by saying that they do not
 * work yet and points to the virtual drive instead. The sections after it tell how such drives are
 * meant to behave.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The first section has to stay in front for as long as it is true, because later ones, such as
 * those on saving and removing, are in the present tense and would read like working features
 * without it. The text on two people saving is in double quotes because it contains an apostrophe.
 * This page and optionalVirtualDrive.ts name each other in `relatedPages`.
 */
export const finderExplorerDrives: DocsPageText = {
  id: 'finder-explorer-drives',
  title: 'Finder and Explorer Drives',
  sections: [
    {
      heading: 'In This Version',
      content:
        'They do not work yet: Finder and Explorer need parts of Corvane that have to be built and signed on a Mac and on Windows, and these are not in here. The program says so where you would add one. Until then, take the virtual drive.',
    },
    {
      heading: 'What They Will Be',
      content:
        'Buckets beside your other places in Finder and Explorer, with files that are fetched when you open them. No further program is needed.',
    },
    {
      heading: 'Looking or Changing',
      content:
        'Each drive is read-only at first, and you can allow changes in it. A profile that is read-only refuses them all the same.',
    },
    {
      heading: 'When Two Save the Same File',
      content:
        "Nobody's version is overwritten. Yours is kept beside the other one, under a name that says so.",
    },
    {
      heading: 'Bound to a Sign-In',
      content: 'A drive works while Corvane is open and signed in with the profile that has added it.',
    },
    {
      heading: 'Costs and Limits',
      content:
        'Each opened file is a download. Archived files are listed and not opened, and very large folders have to be moved in Corvane itself.',
    },
    {
      heading: 'Removing One',
      content: 'Nothing in the bucket changes. If files have not been uploaded yet, you are asked first.',
    },
  ],
  relatedPages: [
    'optional-virtual-drive',
    'edit-in-place',
    'cost-permission-preflight',
    's3-compatible-connections',
  ],
};
