/*
 * Holds the introductory help page as plain data: what the app is, what can be done with it and
 * what has to be on the computer first. Nothing is computed here, and the type-only import
 * vanishes on compilation, so loading the page runs no other module.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The second and third sections have a content that ends in a colon and leads into their tips, so
 * sentence and list have to be changed together. Each tip is a string of its own and should make
 * sense without its neighbours. The page points onward by id, not by import: if the id
 * 'installation' changes, the string in relatedPages has to be changed by hand.
 */
export const introduction: DocsPageText = {
  id: 'introduction',
  title: 'Introduction & Overview',
  sections: [
    {
      heading: 'What Corvane Is',
      content:
        'A window on your storage at Amazon S3, or on a server of your own that understands the same requests. Corvane shows your files where they lie, and does there what your own rights allow. There is no service of its makers in between.',
    },
    {
      heading: 'What You Can Do',
      content: 'Start with the list of buckets on the left. The rest is there when you need it:',
      tips: [
        'Look at your files, tidy them up, and give them to others.',
        'Transfer whole folders in both directions. What was cut off goes on where it stopped.',
        'Keep a folder of this computer and one in a bucket the same.',
        'Open a file in your own programs, and have each save go back.',
        'Use a bucket as a folder of this computer.',
        'Bring back what a bucket was like yesterday, if it keeps versions.',
        'Transfer between accounts that know nothing of each other.',
        'See what you pay for without using it.',
        'Find public files, and secrets in texts.',
        'Put a site on the web, with CloudFront in front of it.',
        'Run a function of yours on each new file.',
      ],
    },
    {
      heading: 'What You Need',
      content: 'An account with storage, and on this computer:',
      tips: [
        'Chrome, Chromium or Edge, which draws the window.',
        'Linux, macOS or Windows. Corvane is tried out on Linux; on the others, expect rough edges.',
        'On Linux, a keyring such as GNOME Keyring or KWallet, or your keys are forgotten at each end.',
        'For some tools another program: the AWS CLI, Python or rclone. Each says so when it is missing.',
        'Permissions at AWS for what you want to do. Corvane names the one that was missing.',
      ],
    },
  ],
  relatedPages: ['installation'],
};
