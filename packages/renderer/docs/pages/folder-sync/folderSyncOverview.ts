/*
 * Supplies the help text on keeping a local folder and a bucket folder alike. It follows the life
 * of a sync profile: setup, changes from others, conflicts, deletions and interruptions.
 * Throughout, it tells the reader what happens to files when the two sides disagree.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Uploads and deletions follow different rules: saved files go up within seconds, while deletions
 * stay local until mirroring is switched on. Versioning makes a mirrored deletion reversible,
 * since S3 then adds a delete marker and keeps the old version. Scheduled pulls cost by listing:
 * S3 returns at most 1,000 keys per request, so a folder of 25,000 files needs at least 25
 * requests a check, or 600 a day if checked hourly.
 */
export const folderSyncOverview: DocsPageText = {
  id: 'folder-sync-overview',
  title: 'Folder Sync',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'A folder of this computer and one in a bucket stay the same, while Corvane runs. What you save is in the bucket seconds later.',
    },
    {
      heading: 'Setting It Up',
      content:
        'Before the first upload you are shown a plan. “Pull S3” has none, as it replaces none of your files.',
      steps: [
        'Press “Folder Sync” below the list of buckets.',
        'Choose the folder. If there is a list of profiles, press “Add Profile” first.',
        'Choose the bucket, and a prefix in it.',
        'Choose under “First-run reconciliation” which side counts at the beginning.',
        'Press “Create Profile”, and “Start sync” when the plan is right.',
      ],
      tips: ['“Safe merge” is right when both sides have files already.'],
    },
    {
      heading: "Getting Others' Changes",
      content: 'They come when you press “Pull”, or by themselves with “Scheduled S3 → local pull”.',
      tips: [
        'Each check lists the folder in the bucket, and that is billed. The rarer the checks, the less you pay.',
      ],
    },
    {
      heading: 'When Both Sides Have Changed',
      content: 'Nothing is overwritten. You are shown both, and choose.',
      steps: [
        'Open “Folder Sync”, and look for “Resolve conflicts” on the card.',
        'Press “Compare” to see the difference.',
        'Choose “Keep S3”, “Keep local” or “Keep both”.',
      ],
      tips: ['“Keep both” is never wrong.'],
    },
    {
      heading: 'Deletions',
      content:
        'Files that you delete here stay in the bucket, unless you switch on “Mirror local deletions to S3”. A deletion of many files at once waits for your consent. Switch on versioning in the bucket, and every deletion can be undone.',
    },
    {
      heading: 'If It Has Stopped',
      content:
        'Sync stopped? The card says why. Mostly you are in another account, the session has ended, or the folder is gone, as with an unplugged disk.',
      tips: [
        'An empty folder in place of a missing disk is noticed, and nothing is deleted.',
        '“Exclude Patterns (one per line)” keeps out what is only for this computer.',
      ],
    },
  ],
  relatedPages: ['uploading', 'static-website'],
};
