/*
 * Help text for diagnosing a failed sign-in, going from when to start the tool, through its
 * checks, to the report that can be passed on.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The seven steps are checks that the tool makes, not actions for the reader as on the
 * neighbouring pages, and their order is part of the statement because the content says they run
 * one after the other. A refusal for lack of rights has its own section, since there the keys were
 * accepted and new ones would not help. The report text names what stays readable, so it has to
 * follow the redaction.
 */
export const authDoctor: DocsPageText = {
  id: 'auth-doctor',
  title: 'Auth Doctor',
  sections: [
    {
      heading: 'When to Open It',
      content:
        'Signing in fails, or worked yesterday. Choose “Run Auth Doctor” in the message, or type its name into the command palette. It can look at a profile that you are not signed in to, too.',
    },
    {
      heading: 'What It Checks',
      content: 'It examines these, one after the other, and says how to mend what is wrong.',
      steps: [
        'Where the keys come from, and whether they are complete.',
        'Whether the session has ended.',
        'Whether AWS or your server accepts them.',
        'Whether the time of this computer is right. Five minutes off, and every request is refused.',
        'Whether the server is found at all.',
        'Whether its certificate is trusted.',
        'Whether a proxy stands in between.',
      ],
    },
    {
      heading: 'Access Denied',
      content:
        '“403” or “AccessDenied” at the sign-in means that your keys are fine and your rights are not. Open the Auth Doctor from that message: it reads the text of AWS and names who lacks which permission. Once you are signed in, “Explain this denial” does that.',
    },
    {
      heading: 'The Report',
      content:
        '“Copy redacted report” gives you a text for whoever helps you. Secrets and whole key IDs are left out. Read it before you send it all the same: names of profiles and servers are in it.',
    },
  ],
  relatedPages: ['tls-and-proxy', 'sso-auth', 'cli-auth', 'access-keys-auth'],
};
