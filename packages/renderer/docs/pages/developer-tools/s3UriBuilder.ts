/*
 * Supplies the help text on the tool that writes the different addresses of an object.
 */
import type { DocsPageText } from '../../docsPage.ts';

export const s3UriBuilder: DocsPageText = {
  id: 's3-uri-builder',
  title: 'S3 URI Builder',
  sections: [
    {
      heading: 'Overview',
      content:
        'The same file has several addresses: one for the AWS CLI, one for policies, two for the web. This tool writes them all, with odd signs escaped.',
    },
    {
      heading: 'Building One',
      content: 'The bucket and its Region are filled in.',
      steps: [
        'Choose “Developer tools” in the menu “More”, and there “URI Builder”.',
        'Type the path of the file under “Object Key”.',
        'Copy the line that you need.',
      ],
      tips: ['In a policy, use the ARN, and add /* for all files of a bucket.'],
    },
    {
      heading: 'What an Address Does Not Do',
      content: 'It opens nothing. A web address of a private file answers with “403”.',
      tips: ['To let somebody in for a while, use “Share link” in the Inspector.'],
    },
  ],
  relatedPages: ['presigned-urls', 'code-generation'],
};
