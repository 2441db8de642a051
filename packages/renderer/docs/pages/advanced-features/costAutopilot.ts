/*
 * Explains a forecast of the monthly bill for S3 and the warnings drawn from it. It makes clear
 * that the limit set here only warns and is no budget at AWS.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The yardstick is a median, which one odd month hardly moves: for 10, 12 and 50 dollars it is 12,
 * while the average would be 24.
 */
export const costAutopilot: DocsPageText = {
  id: 'cost-autopilot',
  title: 'Cost Autopilot',
  sections: [
    {
      heading: 'What It Tells',
      content:
        "Where this month's bill for S3 is heading, compared with the usual one. Choose “Settings” in the menu “More”, and open the tab “Costs”.",
    },
    {
      heading: 'Reading It',
      content:
        '“Watch” and “High anomaly” mean that the forecast is well above the median of earlier months. “Prioritized investigations” names what causes most of it, and where to look.',
    },
    {
      heading: 'A Limit of Your Own',
      content:
        '“Local monthly guardrail (USD)” warns you here when the forecast passes it. It stops nothing at AWS.',
      tips: ['For a message from AWS, make a budget in the billing console as well.'],
    },
    {
      heading: 'What It Needs',
      content:
        'Cost Explorer, switched on in the billing console, and a permission for it. AWS charges one cent for each question, so Corvane asks only when you open it.',
    },
  ],
  relatedPages: [
    'money-leaks-report',
    'multipart-management',
    'lifecycle-rules',
    'cost-permission-preflight',
  ],
};
