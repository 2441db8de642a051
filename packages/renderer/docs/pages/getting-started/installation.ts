/*
 * Supplies the help text on installing and starting the program on each platform, and on the
 * outside tools it relies on. macOS and Windows readers run it from the source folder, while Linux
 * readers install a packaged copy.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The macOS and Windows steps ask for Node.js because npm start needs it, whereas the packaged
 * Linux copy carries its own. On Linux the order counts: the install script sits inside the
 * package, so packaging or unpacking comes first. Its path depends on that choice, dist/corvane
 * after packaging and corvane after unpacking.
 */
export const installation: DocsPageText = {
  id: 'installation',
  title: 'Installation',
  sections: [
    {
      heading: 'macOS',
      content:
        'There is no installer for macOS yet: Corvane starts from its folder of source files. Nobody has tried it there so far.',
      steps: [
        'Install Node.js 20 or later, and Chrome or Edge.',
        "Get Corvane's folder.",
        'Open a terminal in that folder.',
        'Run npm start. The first start takes a while, as it builds the program.',
        'To start it again, run the same command.',
      ],
    },
    {
      heading: 'Windows',
      content: 'There is no installer for Windows yet either. It works as on a Mac, and is just as untried.',
      steps: [
        'Install Node.js 20 or later. Edge is there already.',
        "Get Corvane's folder.",
        'Open a terminal in that folder.',
        'Run npm start, and wait for the first build.',
        'To start it again, run the same command.',
      ],
    },
    {
      heading: 'Linux',
      content:
        'Corvane is installed for you alone, without root. Your settings lie in another folder, so a new version finds them.',
      steps: [
        "Run npm run package in Corvane's folder, or unpack an archive that somebody else has made so.",
        'Run dist/corvane/install, or corvane/install where you have unpacked the archive.',
        'Start Corvane from the menu of your desktop.',
      ],
    },
    {
      heading: 'Tools That Come Along',
      content:
        'Corvane brings its own Node.js. All else it takes from your computer: a browser for the window, the AWS CLI for its commands and its browser login, Python for scripts, rclone for drives. Without one of them only the tool that needs it stays closed.',
    },
  ],
  relatedPages: ['auto-updates', 'access-keys-auth'],
};
