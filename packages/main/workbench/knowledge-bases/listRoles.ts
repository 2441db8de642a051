import type { IAM } from '@aws-sdk/client-iam';
import type { BedrockRole } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { collectPages } from '../../async/collectPages.ts';

/** The roles of the account that Bedrock may take on. What they allow, only AWS can tell. */
export async function listBedrockRoles(client: IAM): Promise<{ roles: BedrockRole[] }> {
  const { items } = await collectPages({
    async list(Marker) {
      const page = await client.listRoles({ Marker, MaxItems: 1000 });
      return { NextToken: page.IsTruncated ? page.Marker : undefined, items: page.Roles };
    },
    repeated: 'IAM returned a repeated marker',
  });
  return {
    roles: items.flatMap(({ RoleName: name, Arn: arn, AssumeRolePolicyDocument: trust = '' }) =>
      name && arn && decodeURIComponent(trust).includes('bedrock.amazonaws.com') ? { name, arn } : [],
    ),
  };
}
