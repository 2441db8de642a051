import type { DocsPageText } from '../../docsPage.ts';

export const codeExecution: DocsPageText = {
  id: 'code-execution',
  title: 'Code Execution (Sandbox)',
  sections: [
    {
      heading: 'Overview',
      content:
        'You can run the generated code at once, with the profile that you are in. It does what it says: code that deletes, deletes.',
    },
    {
      heading: 'Running It',
      content: 'Read it once more before you do.',
      steps: [
        'Press the three dots beside the bucket and choose “Execute Code”.',
        'Change the code if you like.',
        'Press “Execute”, and go through the review.',
      ],
    },
    {
      heading: 'What It Can Reach',
      content:
        'Only what it needs: your bucket, and a folder of its own that is emptied afterwards. It sees neither your files nor your environment. On Linux that takes the program bubblewrap.',
    },
    {
      heading: 'Output',
      content: 'Keys and tokens that the program prints are blacked out. Very long output is cut.',
    },
    {
      heading: 'Limits',
      content: 'It ends after half a minute unless you allow more, and when you close Corvane.',
      tips: ['For long work take the AWS CLI, or a function.'],
    },
  ],
  relatedPages: ['code-generation', 'cli-integration'],
};
