/*
 * Lists, creates and deletes origin access controls (OACs). Calls to CloudFront run within
 * `advised`, which adds to known failures what can be done about them. Creation and deletion are
 * handed over with a lookup that tells whether the change was made, for when its answer got lost.
 * Listed and created controls go through `toControl`, so they have the same shape.
 */
import type {
  CloudFront,
  GetOriginAccessControlResult,
  OriginAccessControlConfig,
  OriginAccessControlSummary,
} from '@aws-sdk/client-cloudfront';
import type { OriginAccessControl } from '@corvane/bridge/delivery/distributions.ts';
import { extractAwsErrorCode, isMissing } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isFilled, isText, requireInput, trimmed } from '../../requests/inputs.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { readPages } from './readPages.ts';
import { sendOrLook } from './sendOrLook.ts';

export async function listOriginAccessControls(cloudFront: CloudFront): Promise<OriginAccessControl[]> {
  const found = await advised('cloudfront:ListOriginAccessControls', () =>
    readPages(
      async (page) => (await cloudFront.listOriginAccessControls(page)).OriginAccessControlList,
      'CloudFront returned an invalid OAC pagination marker. Refresh to retry; the list may be incomplete.',
    ),
  );
  return found.map(toControl);
}

/**
 * `id` repeats the ID inside the control, and `eTag` is empty text when CloudFront sent none.
 */
interface Created {
  originAccessControl: OriginAccessControl;
  id: string;
  eTag: string;
}

export async function createOriginAccessControl(
  cloudFront: CloudFront,
  input: { name: unknown; description?: unknown },
): Promise<Created> {
  // Trimmed before it is measured, sent and looked for, so ` photos ` is `photos` in all three.
  const Name = trimmed(input.name);
  requireInput(Name && Name.length <= 64, 'OAC name must contain 1–64 characters');
  requireInput(input.description === undefined || isText(input.description), 'OAC description must be text');
  // An empty description gets the default as well. `find` compares with this same object, so it
  // looks for exactly what was sent.
  const OriginAccessControlConfig: OriginAccessControlConfig = {
    Name,
    Description: (input.description as string) || `Created by Corvane for ${Name}`,
    SigningProtocol: 'sigv4',
    SigningBehavior: 'always',
    OriginAccessControlOriginType: 's3',
  };
  // Name and description both have to match, so a control of that name with another description is
  // not taken for this one. The list holds no ETag, hence the second reading by ID.
  const find = async () => {
    const found = (await listOriginAccessControls(cloudFront)).find(
      (each) => each.Name === Name && each.Description === OriginAccessControlConfig.Description,
    );
    return found && toCreated(await cloudFront.getOriginAccessControl({ Id: found.Id }));
  };
  return await advised('cloudfront:CreateOriginAccessControl', () =>
    sendOrLook(
      async () => toCreated(await cloudFront.createOriginAccessControl({ OriginAccessControlConfig })),
      find,
    ),
  );
}

export async function deleteOriginAccessControl(cloudFront: CloudFront, id: unknown): Promise<void> {
  requireInput(isFilled(id), 'OAC id is required');
  // Used twice: first for the ETag, later to see whether the control is gone.
  const read = () => cloudFront.getOriginAccessControl({ Id: id });
  const { ETag } = await advised('cloudfront:GetOriginAccessControl', read);
  // The deletion has to name the version it is meant for, so without an ETag it is not sent.
  requireInput(ETag, 'Could not resolve OAC ETag', 'UnknownError');
  // Only a reading that fails because the control is missing proves the deletion; any other
  // failure gives false.
  await advised('cloudfront:DeleteOriginAccessControl', () =>
    sendOrFind(
      () => cloudFront.deleteOriginAccessControl({ Id: id, IfMatch: ETag }),
      () => read().then(() => false, isMissing),
    ),
  );
}

/**
 * Takes the answers to both creating and reading, which have the same members. Without an ID the
 * result could not be used later, so that counts as a failure, even though the control may exist.
 */
function toCreated({ OriginAccessControl: made, ETag = '' }: GetOriginAccessControlResult): Created {
  requireInput(
    made?.Id,
    'CloudFront did not return an OAC ID. Refresh the list before retrying; the OAC may have been created.',
    'UnknownError',
  );
  // The ID stands beside the configuration in these answers. Merged, they look like a list entry,
  // which `toControl` can take.
  const originAccessControl = toControl({ ...made.OriginAccessControlConfig, Id: made.Id });
  return { originAccessControl, id: made.Id, eTag: ETag };
}

function toControl(found: Partial<OriginAccessControlSummary>): OriginAccessControl {
  const { Id, Name, Description, SigningProtocol, SigningBehavior, OriginAccessControlOriginType } = found;
  return {
    Id: Id!,
    Name: Name ?? '',
    Description: Description ?? '',
    SigningProtocol,
    SigningBehavior,
    OriginAccessControlOriginType,
  };
}

/**
 * The keys are AWS error codes. `AccessDenied` is not among them, because its text names the
 * action and is made in `advised`.
 */
const advice: Record<string, string> = {
  OriginAccessControlInUse:
    'This OAC is in use by one or more distributions. Remove its references from all distribution origins before deleting it. No distributions were changed.',
  NoSuchOriginAccessControl: 'This OAC no longer exists. Refresh the OAC list.',
  PreconditionFailed: 'This OAC changed during deletion. Refresh and review it before retrying.',
  InvalidIfMatchVersion: 'The OAC version is no longer valid. Refresh and review it before retrying.',
  OriginAccessControlAlreadyExists:
    'An OAC with this name already exists. Choose a different name or refresh the list.',
  TooManyOriginAccessControls:
    "The account's OAC quota has been reached. Remove an unused OAC or request a quota increase.",
};

/** Tells what to do about a failure, beside what AWS says. `action` is the right that it needs. */
async function advised<Result>(action: string, work: () => Promise<Result>): Promise<Result> {
  try {
    // Awaited inside the `try`, so that a rejected promise is caught here too.
    return await work();
  } catch (error) {
    // The lookup below asks for own members only, so a code that is also the name of an inherited
    // member, such as `toString`, finds no advice.
    const code = extractAwsErrorCode(error);
    const text =
      code === 'AccessDenied'
        ? `Access denied for ${action}. Check the active profile's CloudFront permissions.`
        : Object.hasOwn(advice, code) && advice[code];
    // The code is kept, so callers can still tell failures apart by it. An error without advice is
    // thrown on as it came.
    throw text ? codedError(code, `${text} AWS: ${messageOf(error)}`) : error;
  }
}
