/*
 * Help text on signing in with a pair of AWS keys: when that fits, how a profile is made from
 * them, and where they end up on the disk.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The steps follow the form from top to bottom and end in a sign-in, so no further step is needed
 * after “Create profile”. The session token is needed for temporary keys only. The last section
 * separates two stores: the AWS CLI files hold the keys as plain text, whereas the program's own
 * copy is encrypted. It must keep that difference, as readers decide by it whether to use such
 * keys.
 */
export const accessKeysAuth: DocsPageText = {
  id: 'access-keys-auth',
  title: 'AWS Access Keys',
  sections: [
    {
      heading: 'When They Fit',
      content:
        'An access key is a pair of texts that stays valid until somebody deactivates it. Take one where there is no IAM Identity Center, or for a single user with few rights. Never take one of the root user: who has it owns the account.',
    },
    {
      heading: 'Creating a Profile',
      content:
        'You need a key pair from the AWS console, under Security credentials of your user. AWS shows the secret part only once.',
      steps: [
        'Press the three dots in the top bar and choose “Add new profile”.',
        'Choose “Access Key Profile”.',
        'Type a “Profile Name” that tells you later whose keys they are.',
        'Paste the “AWS Access Key ID” and the “AWS Secret Access Key”.',
        'Paste the “AWS Session Token (Optional)” if the keys are temporary ones.',
        'Type the “AWS Region” that you work in most, such as us-east-1.',
        'Press “Create profile”. Corvane signs you in with it at once.',
      ],
    },
    {
      heading: 'Where the Keys Are Kept',
      content:
        'The new profile is written to the files that the AWS CLI reads, in the folder .aws of your home folder, and there as plain text. Other programs can use it, too. What Corvane keeps for itself is encrypted with the keyring of your computer. If you think that somebody has seen a key, deactivate it at AWS first, and look for reasons later.',
    },
  ],
  relatedPages: ['sso-auth', 'cli-auth', 'multi-account'],
};
