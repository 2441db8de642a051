/*
 * Supplies the help text on automatic updates: which copies receive them, how they are announced
 * and how they are installed.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The conditions add up: an installed Linux copy, a known place for new versions, and a signature
 * from the same key. A copy that misses one of them is updated by hand. Downloading and installing
 * are separate, so the running program stays unchanged until a restart.
 */
export const autoUpdates: DocsPageText = {
  id: 'auto-updates',
  title: 'Auto-Updates',
  sections: [
    {
      heading: 'Which Copies Update Themselves',
      content:
        'Only a copy that was installed on Linux, and whose maker has told it where new versions are published. It takes a version only if that was signed with the same key as the one you have. All others stay as they are until you install a new one.',
    },
    {
      heading: 'How You Hear of One',
      content:
        'Corvane looks now and then while it runs, and fetches a new version in the background. A notice says “Update ready to install” when it is there. Nothing changes before the next start.',
    },
    {
      heading: 'Installing an Update',
      content: 'Transfers that run are paused for the restart, and go on after it.',
      steps: [
        'Wait for the notice “Update ready to install”.',
        'Save what you have open in an editor.',
        'Press “Restart & Install”, or close Corvane when you are done.',
        'Start it again. If the new version does not get as far as its window, the one before comes back by itself.',
      ],
      tips: [
        'Without a network there is no update, and no complaint.',
        'Your settings, keys and lists of transfers are kept.',
      ],
    },
  ],
  relatedPages: ['installation'],
};
