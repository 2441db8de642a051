/** Where users reach the makers of this build. */
export const supportEmail = 'support@corvane.example';
/** Within how many hours support answers. */
export const SUPPORT_REPLY_HOURS = 48;

/** Who makes this build, as its legal texts name them. Fill this in before a release; nobody can answer at these addresses. */
export const maker = {
  site: 'https://corvane.example',
  legal: 'legal@corvane.example',
  privacy: 'privacy@corvane.example',
  address: 'Ondrith, 1 Example Street, 00000 Example Town',
  taxNumber: 'XX000000000',
};
