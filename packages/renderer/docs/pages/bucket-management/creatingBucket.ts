/*
 * Supplies the help text on making a bucket as static data. It runs from the clicks, through the
 * choices to settle at creation, to the naming rules.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Name, Region and Object Lock are described as permanent, while public access can be opened
 * later, so the advice differs for each. The length limits are inclusive: a name of 3 or 63
 * characters fits, one of 64 does not.
 */
export const creatingBucket: DocsPageText = {
  id: 'creating-bucket',
  title: 'Creating a Bucket',
  sections: [
    {
      heading: 'Making One',
      content: 'You pay for what is in a bucket, not for the bucket. Its name and its Region are for good.',
      steps: [
        'Press “Create New Bucket” above the list of buckets.',
        'Type a name.',
        'Choose the Region: near to those who will read the files.',
        'Press “Create Bucket”.',
      ],
    },
    {
      heading: 'What to Decide Now',
      content:
        'Leave public access blocked: you can open it later, for a website for example. Under “Versioning and Object Lock”, switch on “Enable Object Versioning” for all that you cannot make again. Then what is lost by mistake comes back. “Encryption” can stay as it is: S3 encrypts every file. “Enable Object Lock” can never be switched off again.',
    },
    {
      heading: 'Names',
      content: 'The name is part of the address, and nobody in the world can have the same one.',
      tips: [
        '3 to 63 characters: lower-case letters, digits and hyphens.',
        'Dots are allowed, but break HTTPS with many programs. Leave them out.',
        'No secrets: names turn up in logs and addresses.',
      ],
    },
  ],
  relatedPages: ['viewing-buckets', 'bucket-versioning', 'static-website'],
};
