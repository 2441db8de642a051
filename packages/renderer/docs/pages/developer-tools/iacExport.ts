/*
 * Supplies the help text on exporting a bucket's settings as an infrastructure template.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Bucket names are unique, so deploying the template under the name of the existing bucket would
 * collide with it; hence the advice to import that one. Objects are outside the export, so a
 * deployed copy starts empty.
 */
export const iacExport: DocsPageText = {
  id: 'iac-export',
  title: 'Infrastructure as Code Export',
  sections: [
    {
      heading: 'Overview',
      content:
        'It writes down the settings of a bucket as a template, so that the next one is made by a program and not by clicking. Files are not in it.',
    },
    {
      heading: 'Exporting',
      content: 'It only reads.',
      steps: ['Choose “Export infrastructure” in the menu “More”.', 'Choose the format.', 'Copy the text.'],
      tips: ['Read its head first: it names what could not be read, or not be written down.'],
    },
    {
      heading: 'Supported Formats',
      content: '“CDK (TS)”, “CDK (Python)”, “CloudFormation”, “SAM” and “Terraform”.',
      tips: [
        'The template makes a new bucket. To take over the one that exists, import it with the tool of your choice.',
      ],
    },
  ],
  relatedPages: ['code-generation', 'lambda-builder'],
};
