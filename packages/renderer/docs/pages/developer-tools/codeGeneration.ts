/*
 * Supplies the help text on generating a program for the current bucket, folder or file.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The seven languages are the same ones that the page on running code names, so a change to the
 * list concerns both. Generated code contains no keys because the AWS SDKs look for credentials
 * themselves, in places such as environment variables and the shared profile files.
 */
export const codeGeneration: DocsPageText = {
  id: 'code-generation',
  title: 'Code Generation',
  sections: [
    {
      heading: 'Overview',
      content:
        'It writes the program for what you are looking at: list this folder, upload here, make a link. Bucket, path and Region are filled in.',
    },
    {
      heading: 'How to Use',
      content: 'You find it for a file, for a folder and for a bucket.',
      steps: [
        'Open the menu of a file, or “More”, and choose “Generate code”.',
        'Choose the language in the first list.',
        'Choose what the code is to do in the last list.',
        'Press “Copy Code”.',
      ],
      tips: ['“Setup” says what has to be installed first.'],
    },
    {
      heading: 'Languages',
      content:
        'TypeScript, JavaScript, Python, Go, Java, Rust and C#. Each uses the SDK of AWS in its present version.',
    },
    {
      heading: 'Keys',
      content:
        'The code has no keys in it. It finds them as the tools of AWS do, in your environment or your profile.',
      tips: ['Never write a key into code. Sooner or later somebody sees it.'],
    },
  ],
  relatedPages: ['code-execution', 'cli-integration'],
};
