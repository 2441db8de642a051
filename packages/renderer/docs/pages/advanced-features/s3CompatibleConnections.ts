/*
 * Help text on connecting to services and servers other than AWS that answer S3 requests. It
 * covers the connection itself, what differs between providers, and how their keys and data are
 * kept apart from those of AWS.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The number of known providers, 21, is typed into the text and counts nothing, so adding a
 * provider means changing it by hand. Two sections form a pair: one lists what works everywhere,
 * the other what belongs to AWS alone, and a feature that moves between them has to be changed in
 * both. The rule on addresses makes one exception from https, for a server on this very computer.
 */
export const s3CompatibleConnections: DocsPageText = {
  id: 's3-compatible-connections',
  title: 'S3-Compatible Connections',
  sections: [
    {
      heading: 'What They Are',
      content:
        'Many other services and servers understand the requests of S3. Corvane knows 21 kinds of them. Others work as far as they answer like S3.',
    },
    {
      heading: 'Connecting',
      content:
        'Open the command palette, type “S3-compatible” and press Enter. Pick your provider, fill in what is missing of the address, and paste the keys. “Test & connect” tells at once whether it works.',
    },
    {
      heading: 'Provider Capability Matrix',
      content:
        'Each provider lacks something. Pick one where you connect, and open “Feature support”: it says what works, what works in part, and what its makers do not tell. What is missing is left out of the menus, or says why.',
    },
    {
      heading: 'Checksums',
      content:
        'Newer programs send checksums that many servers do not understand. Corvane leaves them out wherever a request can do without. After a large upload it asks the server for the size instead.',
    },
    {
      heading: 'Addresses',
      content:
        'Only https is allowed, except on this very computer. An address has no path, no password and no question mark in it.',
    },
    {
      heading: 'What Works Everywhere',
      content: 'Browsing, previews, uploads, downloads, links, folder moves, comparing and Folder Sync.',
    },
    {
      heading: 'What Only AWS Has',
      content:
        'CloudFront, Athena, Storage Lens, functions, bills and whatever else belongs to an AWS account. Sign in to AWS for these.',
    },
    {
      heading: 'Staying Apart',
      content:
        'Keys for your server are never sent to AWS, nor the other way round. After a switch, nothing of the one shows in the other.',
    },
  ],
  relatedPages: [
    'browsing-objects',
    'uploading',
    'cost-permission-preflight',
    'auth-switcher',
    'tls-and-proxy',
  ],
};
