/*
 * Help text on two special kinds of storage: buckets in a single zone for speed, and one address
 * for buckets in several Regions.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Each of the two has a condition that must not get lost in editing: a single zone is no place for
 * the only copy, and sending requests to another Region helps only if the buckets replicate to
 * each other.
 */
export const storageTopology: DocsPageText = {
  id: 'storage-topology',
  title: 'Directory Buckets & Multi-Region Access Points',
  sections: [
    {
      heading: 'Storage Topology',
      content:
        'Two things for those who need more speed, or more than one Region. You find both in Operate, on the overview.',
    },
    {
      heading: 'Directory Buckets',
      content:
        'They keep files in one zone, and answer within milliseconds. They suit programs that read the same data again and again. You can make, browse and delete them here.',
      tips: ['One zone is one place. Never keep the only copy there.'],
    },
    {
      heading: 'Multi-Region Access Points',
      content:
        'One address for buckets in several Regions, which leads each request to the nearest. You can send all of them elsewhere when a Region fails. The buckets have to replicate to each other, or the others lack your latest files.',
    },
  ],
  relatedPages: ['access-points', 'replication-rules'],
};
