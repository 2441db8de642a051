/*
 * Static help page that follows a Lambda function through its life: building it, trying it
 * locally, deploying it, watching it, running it on older files and changing it later. The
 * sections keep that order, with the warnings on rights and on loops placed before the part on
 * failed deployments, since both are best settled before anything is made at AWS. It and the page
 * on triggers name each other by id in relatedPages, which links them both ways without an import
 * cycle.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The overview speaks of five steps while the list has six entries, because the first entry only
 * opens the builder. The loop warning rests on prefixes being compared as beginnings of names: a
 * function listening to in/ that writes in/out/a.jpg starts itself again, since that name begins
 * with in/, while out/a.jpg does not. The tip on encoded keys matters for handler code: S3 reports
 * my file.jpg as my+file.jpg, so the name must be decoded before the object is read. S3 sends no
 * events for objects stored before the trigger, hence the section on existing ones.
 */
export const lambdaBuilder: DocsPageText = {
  id: 'lambda-builder',
  title: 'Lambda Builder',
  sections: [
    {
      heading: 'Overview',
      content:
        'AWS Lambda runs a piece of code by itself whenever a file arrives in a bucket, changes or is deleted. In five steps the builder writes the frame of that code, tries it on this computer, and sets up at AWS what it needs.',
    },
    {
      heading: 'Building a Function',
      content: '“Next →” leads from step to step. Nothing is made at AWS before the last one.',
      steps: [
        'Open the bucket, choose “Developer tools” in the menu “More”, and there “Lambda Builder”.',
        'Enter a “Function Name”, and choose the runtime.',
        'Choose the events that start it. A prefix keeps it to one folder.',
        'Write what it does with a file.',
        'Press “Run handler locally”, and look at the result.',
        'Read under “Deployment Preflight” what will be made, and press “Deploy to AWS”.',
      ],
    },
    {
      heading: 'How Events Get There',
      content:
        '“Direct S3 notification” is enough for most buckets. Take “EventBridge rule” when others have to hear of the same files, and “SQS buffer” when thousands of files can come at once.',
    },
    {
      heading: 'Trying It on This Computer',
      content:
        'The code runs here with an event as S3 sends it. “Use the real object” lets it read the file from the bucket.',
      tips: [
        'What it would change at AWS is listed, and not done.',
        'Try “Encoded Unicode key”, too: names with spaces and accents arrive encoded.',
      ],
    },
    {
      heading: 'Its Rights',
      content:
        'A function runs with a role of its own, not with your rights. “Match the code” allows what the calls in the code need. To deploy, you yourself need permissions for Lambda, for IAM roles and for the notifications of the bucket.',
    },
    {
      heading: 'Functions That Start Themselves',
      content:
        'A function that writes into the folder that it listens to is started by its own files, again and again, and each run is billed.',
      tips: [
        'Let it write into another folder, and name that under “Output prefix”. The builder warns you if it is inside the first.',
        'The safest place for results is another bucket.',
      ],
    },
    {
      heading: 'When Deploying Fails',
      content:
        'What was made up to then is taken back. The report names each part, and what you have to remove yourself if that has failed, too.',
    },
    {
      heading: 'What It Does at AWS',
      content:
        '“Monitor” has the log and the figures of a function that was deployed. “Live tail” shows new lines as they are written, which is the quickest way to see why a file was not worked on.',
    },
    {
      heading: 'Files That Were There Before',
      content:
        'S3 tells of new files only. “Process existing objects” sends the function the older ones, too. Each of them is a run that is billed.',
      steps: [
        'Go to “Process existing objects” below “Monitor”.',
        'Press “Count matching objects”.',
        'Press the button that names their number.',
      ],
    },
    {
      heading: 'Coming Back to It',
      content: '“Save Draft” keeps your work on this computer, and the builder opens with it the next time.',
    },
    {
      heading: 'Changing a Deployed Function',
      content:
        '“Existing Functions” beside the steps lists what Corvane has deployed; in a narrow window, press “Expand sidebar” to see it. “Redeploy” brings one back into the builder, and “Delete” removes it with its triggers, and names what is left at AWS. For a small change, open “Lambda triggers” under “More”, and press “View Code” beside the function.',
    },
  ],
  relatedPages: ['trigger-management', 'event-notifications', 'iac-export'],
};
