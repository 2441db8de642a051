/*
 * Explains vaults whose contents are encrypted before they leave the computer. Much of it is about
 * limits: what stays visible to others, and what is lost together with the password.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The promise covers contents and names only. Number, size and date stay visible, and the text
 * must not claim more. Versioning is related because it is the way back after somebody renames or
 * deletes a vault file.
 */
export const clientSideEncryptedVaults: DocsPageText = {
  id: 'client-side-encrypted-vaults',
  title: 'Client-Side Encrypted Vaults',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'Files that not even the owner of the server may read. Corvane encrypts them and their names on this computer, before they are sent. Choose “Encrypted vault” in the menu “More”.',
    },
    {
      heading: 'What Others Still See',
      content:
        'That there is a vault, how many files are in it, how large they are and when they came. Their contents and names stay hidden.',
    },
    {
      heading: 'The Password',
      content:
        'Nobody can open the vault without it, and nobody can reset it. Keep it in a password manager, and a copy on paper. The format is that of the program age, so the files can be opened without Corvane, too.',
    },
    {
      heading: 'Keeping It Safe',
      content:
        "Do not rename or delete the vault's files in Browse: their names look like nonsense, and mean something. A bucket with versions lets you go back if somebody does.",
    },
  ],
  relatedPages: [
    'cost-permission-preflight',
    'bucket-versioning',
    'security-control-center',
    'crash-proof-transfers',
  ],
};
