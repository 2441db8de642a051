/*
 * Supplies the help text on how transfers survive a crash: the journal, what is sent again, and
 * how the result is checked.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Uploads resume without the user, while downloads, moves and copies wait for a click, so the tips
 * must keep these groups apart. Resuming by parts holds for an unchanged file; a changed one
 * starts over, since old and new parts would otherwise mix.
 */
export const crashProofTransfers: DocsPageText = {
  id: 'crash-proof-transfers',
  title: 'Crash-proof Transfers',
  sections: [
    {
      heading: 'A Journal',
      content:
        'Each transfer is written down before it begins, and so is what has arrived. After a crash or a power cut Corvane knows where it was.',
      tips: [
        'Uploads go on by themselves after the next sign-in.',
        'Downloads, moves and copies wait for your “Resume” or “Retry”.',
        'What belongs to another account waits until you are back in that one.',
      ],
    },
    {
      heading: 'What Is Sent Again',
      content:
        'Only the parts that are missing. If the file has changed in the meantime, on your disk or in the bucket, it begins anew, so that no file is half old and half new.',
    },
    {
      heading: 'How You Know That It Is Right',
      content:
        '“Checksum verified” means that both sides have worked out the same number from the whole file. Where a server knows no checksums, only the size is compared. The history of finished transfers is not kept for ever.',
    },
  ],
  relatedPages: [
    'transfers-panel',
    'measured-benchmarks',
    'folder-sync-overview',
    'cost-permission-preflight',
  ],
};
