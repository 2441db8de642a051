import type { DocsPageText } from '../../docsPage.ts';

export const measuredBenchmarks: DocsPageText = {
  id: 'measured-benchmarks',
  title: 'Measured Benchmarks',
  sections: [
    {
      heading: 'Not in This Version',
      content:
        "This version comes without figures of its own speed. Those that were measured on somebody else's computer would say little about yours.",
    },
    {
      heading: 'Measuring It Yourself',
      content:
        "If you have Corvane's folder of source files, run npm run bench there. It times browsing, transfers and much else beside other programs, on servers of your own computer. It takes a while, and needs a computer that has nothing else to do.",
    },
    {
      heading: 'What Decides the Speed',
      content:
        'For large files it is your line, for many small ones the way to the Region and back. Neither depends on the program.',
    },
    {
      heading: 'Live AWS Benchmarks',
      content:
        'There is no measurement against a bucket at AWS yet. To see how long a real list takes, switch on request timing in the command palette, and open a folder.',
    },
  ],
  relatedPages: ['browse-performance', 'introduction'],
};
