/*
 * Supplies the help text on the filter field above the object list, which works as a small query
 * language on loaded objects: fields, operators, units, then examples.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Ages compare points in time, not lengths, which turns the signs around. On 31 July, 30d means 1
 * July, so modified < 30d finds a file from 15 June and modified > 30d one from 20 July. The
 * double quotes in the last example belong to what the user types.
 */
export const objectFilter: DocsPageText = {
  id: 'object-filter',
  title: 'Filtering Objects',
  sections: [
    {
      heading: 'What It Does',
      content:
        'The field above the list hides what does not fit. It looks at what is loaded of this folder, costs nothing and is there at once. Plain text fits any name that has it.',
    },
    {
      heading: 'Fields',
      content:
        '“name” is what you see in the list, “key” the whole path. “size” and “modified” take sizes and times, “type” is file or folder, and “class” is the storage class.',
    },
    {
      heading: 'Operators and Logic',
      content:
        'A colon means that the text has it, and takes * for anything. Sizes and times take =, !=, <, >, <= and >=. Join conditions with AND, OR and NOT, and group them with brackets.',
    },
    {
      heading: 'Values and Units',
      content:
        'Sizes take B, KB, MB, GB and TB. Times are a date such as 2026-07-31, or an age such as 30d. An age counts back from now: modified < 30d is what has not changed for 30 days, modified > 30d what has.',
    },
    {
      heading: 'Examples',
      content: 'Each can be typed as it stands.',
      tips: [
        '*.log',
        'size > 100MB',
        'modified < 30d',
        'modified > 7d AND size > 1MB',
        'name:*.json OR name:*.csv',
        'type = folder',
        'class = STANDARD_IA',
        'NOT name:".tmp"',
      ],
    },
  ],
  relatedPages: ['browsing-objects', 'in-bucket-search', 'local-inventory-index'],
};
