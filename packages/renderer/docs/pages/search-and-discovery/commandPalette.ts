/*
 * Supplies the help text on the command palette, from opening and searching it to what a command
 * acts on and the keys. The key list at the end repeats shortcuts named in earlier sections, so a
 * changed shortcut has to be edited in each place.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The prefixes >, # and ? narrow a search to commands, buckets or documentation, and two words
 * must both match. Opening is described twice, under the first heading and in the last tip, where
 * the same keys also close the palette; Shift+Enter likewise appears in two sections.
 */
export const commandPalette: DocsPageText = {
  id: 'command-palette',
  title: 'Command Palette',
  sections: [
    {
      heading: 'Opening It',
      content:
        'Cmd+K on a Mac, Ctrl+K elsewhere, from any screen. Everything that Corvane can do is in it, also what Essentials hides.',
    },
    {
      heading: 'Searching',
      content: 'Type what you want to do, not what the button is called: “undelete” finds Time Travel.',
      tips: [
        'Begin with > for commands alone, with # for buckets, with ? for this documentation.',
        'Two words find what has both.',
      ],
    },
    {
      heading: 'Breadcrumbs',
      content:
        'Under each command stands where it is in the window. So you find it next time without the palette.',
    },
    {
      heading: 'What a Command Acts On',
      content:
        'A command for a bucket takes the one that you have open, a command for an object the one that you have selected. If there is none, the row says so.',
    },
    {
      heading: 'Recents',
      content:
        'An empty palette begins with the commands and files that you used last. They are kept on this computer only, and a command forgets them.',
    },
    {
      heading: 'Opening Documentation',
      content:
        'Shift+Enter opens the page about a command in place of running it. From the page, a click leads back.',
    },
    {
      heading: 'Keys',
      content: 'All works without the mouse.',
      tips: [
        'Up and Down: choose',
        'Enter: run',
        'Shift+Enter: documentation',
        'Escape: close',
        'Cmd+K or Ctrl+K: open and close',
      ],
    },
  ],
  relatedPages: ['keyboard-shortcuts', 'workspace-modes', 'global-search'],
};
