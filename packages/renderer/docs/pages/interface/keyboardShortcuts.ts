/*
 * Static help page that lists the main key combinations and tells how the focus moves through the
 * window and its dialogs.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The doubled backslash is an escape: readers see one, as in Ctrl+\, while a single one before the
 * colon would be dropped from the string. The tips are written for Ctrl alone, and the sentence
 * above them covers the Mac.
 */
export const keyboardShortcuts: DocsPageText = {
  id: 'keyboard-shortcuts',
  title: 'Keyboard Shortcuts',
  sections: [
    {
      heading: 'The Important Ones',
      content:
        'Everything can be done without a mouse. If you learn one key, learn that of the command palette: it finds all else. On a Mac, press Cmd where it says Ctrl here.',
      tips: [
        'Ctrl+K: command palette',
        'Ctrl+\\: open and close the Inspector',
        'Ctrl+A: select all that is loaded',
        'Ctrl+Enter: run what stands in the AWS CLI terminal or in a query',
        'Escape: close, or clear the selection',
      ],
    },
    {
      heading: 'Moving About',
      content:
        'Tab goes to the next part of the window, and the arrow keys move within lists, tabs and menus. Home and End go to their ends.',
    },
    {
      heading: 'In Dialogs',
      content:
        'Enter does what the coloured button says. For what cannot be undone, the focus begins on the harmless one.',
    },
  ],
  relatedPages: ['command-palette', 'split-pane-inspector', 'themes'],
};
