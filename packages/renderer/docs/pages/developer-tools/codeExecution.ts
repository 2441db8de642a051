/*
 * Supplies the help text on running generated code from within the program, with its reach, its
 * output and its time limits.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The languages are grouped differently in two sections. For file access, Python stands with Go,
 * Java, Rust and C#, which can do what the user can; for time, it stands with JavaScript and
 * TypeScript at 5 minutes, while the other four get 10.
 */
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
        'At AWS, all that your profile may. On this computer, JavaScript and TypeScript get only a folder of their own, which is emptied afterwards. Python, Go, Java, Rust and C# can do there what you can: run only what you trust.',
    },
    {
      heading: 'Output',
      content: 'Keys and tokens that the program prints are blacked out. Very long output is cut.',
    },
    {
      heading: 'Limits',
      content: 'It is ended after 5 minutes, or 10 in Go, Java, Rust and C#, and when you close Corvane.',
      tips: ['For long work take the AWS CLI, or a function.'],
    },
  ],
  relatedPages: ['code-generation', 'cli-integration'],
};
