/*
 * Describes the scan for public files and leaked secrets, from starting it to dealing with what it
 * finds. It spells out the limits of a scan, so that an empty result is not mistaken for proof.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The limits work together: a text file of 60 MB is skipped altogether, while one of 40 MB is read
 * for its first megabyte only. These numbers are written out as text and do not follow the
 * scanner's settings by themselves. Making the key invalid comes before removing it, because
 * deleting the file does not undo a copy already taken.
 */
export const securityScanner: DocsPageText = {
  id: 'security-scanner',
  title: 'Security Scanner',
  sections: [
    {
      heading: 'What It Looks For',
      content:
        'Files that strangers can read, and secrets in texts: access keys, private keys, passwords, numbers of cards. It reads the beginning of each text file. No secret that it finds is shown or kept.',
    },
    {
      heading: 'Scanning',
      content: 'A scan is billed as the requests and the data that it takes. You see them first.',
      steps: [
        'Open the bucket, and choose “Security scan” in the menu “More”.',
        'Narrow it down with “Only keys that begin with”, if the bucket is large.',
        "Leave “Public files” ticked to have each object's own rights looked at.",
        'Press “Start scan”. You can close the dialog meanwhile.',
      ],
    },
    {
      heading: 'What It Finds',
      content:
        'Each finding has a file, a place in it and how bad it is. “Dismiss” is for what is meant to be so. Nothing found does not prove that there is nothing. A scan looks at 5,000 files, unless you enter more, and leaves out files over 50 MB, what follows the first megabyte of a file, and formats other than text.',
    },
    {
      heading: 'Mending',
      content: '“Fix” closes public access. It can do nothing about a secret that has been read.',
      tips: [
        'Make a leaked key invalid where it came from, first of all. Then remove it from the file, and from its old versions.',
        '“Scan again by itself” repeats the scan while Corvane runs.',
      ],
    },
  ],
  relatedPages: ['public-access-block', 'aws-audit-evidence', 'security-control-center'],
};
