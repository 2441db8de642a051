/*
 * Builds the benchmark page from recorded figures instead of fixed prose. The JSON record is read
 * at import, taken apart into the groups used below, and its values are put into template strings
 * while the page object is created. The last two sections are plain text on how to measure again.
 */
import benchmarkRecord from '../../benchmarkRecord.json';
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Runs when the module loads, so a record without measurements makes the next destructuring throw
 * and the import fail.
 */
const { generatedAt, version, system, measurements } = benchmarkRecord;
const { startup, largeBucket, localTransfer } = measurements;

/**
 * The p95 value is read in two directions: for startup a high number of milliseconds is a slow
 * launch, for the copy a high MiB/s is a fast run, hence "at best". Launch and run counts come
 * from the length of the samples arrays. Date and object count are formatted once, by the locale
 * of the running system, so 100000 reads 100,000 in US English.
 */
export const measuredBenchmarks: DocsPageText = {
  id: 'measured-benchmarks',
  title: 'Measured Benchmarks',
  sections: [
    {
      heading: `Release ${version} Results`,
      content: [
        `Measured on ${new Date(generatedAt).toLocaleString()}, on ${system.cpu} (${system.platform}, ${system.arch}, ${system.memoryGiB} GiB of RAM).`,
        `The program starts in ${startup.median} ms, and in ${startup.p95} ms when it is slow (${startup.samples.length} isolated launches).`,
        `In a folder of ${largeBucket.objectCardinality.toLocaleString()} objects, the first ${largeBucket.pageSize} rows are there after ${largeBucket.firstPageMs} ms, and the next ones after ${largeBucket.prefetchedNextPageMs} ms.`,
        `The window then has ${largeBucket.rendererHeapMiB} MiB of heap.`,
      ].join(' '),
    },
    {
      heading: 'Copying on This Computer',
      content: [
        `A file of ${localTransfer.transferMiB} MiB is copied in a stream at ${localTransfer.median} MiB/s, and at ${localTransfer.p95} MiB/s at best (${localTransfer.samples.length} runs).`,
        'That is the most that a transfer could reach. A real one goes as fast as your line, your disk and the server let it.',
      ].join(' '),
    },
    {
      heading: 'How It Was Measured',
      content:
        "By npm run bench -- record, in Corvane's folder of source files. Run it yourself, and this page has your own figures after the next build.",
      tips: [
        'The storage is a small server on the same computer, so no network is in the figures.',
        'Each start begins with nothing known of an earlier one.',
        'Whatever else the computer does meanwhile makes the figures worse.',
      ],
    },
    {
      heading: 'Live AWS Benchmarks',
      content:
        "How long does S3 itself take to list your bucket? This needs Corvane's folder of source files, and your keys where the AWS CLI finds them.",
      steps: [
        'Open a terminal in that folder.',
        'Run npm run bench -- live --bucket=NAME with the name of your bucket.',
        'Add --region=REGION if it is not in your usual one.',
        'Read how long the first answer took, and the others.',
      ],
      tips: [
        'It only lists, and sends 20 requests at most. Choose another number with --requests=5.',
        'AWS bills them as any listing: far less than a cent.',
      ],
    },
  ],
  relatedPages: ['browse-performance', 'introduction'],
};
