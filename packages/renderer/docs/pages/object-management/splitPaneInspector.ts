/*
 * Static help page on the side panel that shows an object's details and the access settings of its
 * bucket.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Ctrl+\\ in the source reads as Ctrl+\ on the page; with a single backslash the key would vanish
 * from the sentence. The same shortcut stands on the page about keyboard shortcuts, so change both
 * together. A Deny wins over an Allow in AWS policy evaluation, which the second section relies
 * on.
 */
export const splitPaneInspector: DocsPageText = {
  id: 'split-pane-inspector',
  title: 'The Inspector',
  sections: [
    {
      heading: 'Object Panel',
      content:
        'Press Ctrl+\\ (Cmd+\\ on a Mac) and click a file: its addresses, size, type, metadata, tags, encryption and lock stand beside the list. “Presign 15m” copies a link that works for a quarter of an hour.',
    },
    {
      heading: 'Permissions Panel',
      content:
        'Below are the ACL, the policy, the public access settings and the CORS rules of the bucket. You can change them there. Where they disagree, a Deny in the policy and the public access settings win.',
    },
    {
      heading: 'Policy Editor Workspace',
      content:
        '“Side-by-side” in the tab “Policy” gives the bucket policy more room. To its left are the paths and ARNs that you need, checks of what you have typed, and under “History” the policies that you saved before. To go back to one, choose it there and save.',
    },
    {
      heading: 'CloudFront URLs',
      content:
        "If a CloudFront distribution serves the bucket, the file's public addresses stand here, ready to copy. None at all means that no distribution leads to this file.",
    },
  ],
  relatedPages: ['bucket-policy', 'browsing-objects'],
};
