/*
 * Builds the text of a SAM template as one string from a preset, a bucket, a Region, a function
 * name and filter rules. The right of S3 to call the function is a resource of the template, while
 * the notification that makes S3 call it is printed as a CLI command inside YAML comments.
 */
import { arnPartition } from '../../text/s3Addresses.ts';
import { handlerLanguage } from './handlerCode.ts';
import type { PipelinePreset } from './pipelineTemplates.ts';

/** A condition on the keys of the objects that S3 tells of. */
export interface FilterRule {
  Name: 'prefix' | 'suffix';
  Value: string;
}

interface Subject {
  preset: PipelinePreset;
  bucketName: string;
  region: string;
  functionName: string;
  filterRules: readonly FilterRule[];
}

/**
 * What `sam deploy` makes the function of. The bucket exists, so that the template cannot tell it whom to call: a command for
 * that stands in a comment.
 */
export function samTemplate({ preset, bucketName, region, functionName, filterRules }: Subject): string {
  const bucketArn = `arn:${arnPartition(region)}:s3:::${bucketName}`;
  const statements = preset.iamActions.map(
    (action) => `            - Effect: Allow
              Action: ${action}
              Resource: ${action.startsWith('s3tables:') ? "'*'" : `${bucketArn}/*`}`,
  );
  return `AWSTemplateFormatVersion: '2010-09-09'
Transform: AWS::Serverless-2016-10-31
Description: ${preset.name} pipeline for existing bucket ${bucketName}
# After 'sam deploy', attach the trigger (merge with any existing notifications):
# aws s3api put-bucket-notification-configuration --bucket ${bucketName} \\
#   --notification-configuration '${JSON.stringify(notification(preset, filterRules))}'
Resources:
  PipelineFunction:
    Type: AWS::Serverless::Function
    Properties:
      FunctionName: ${functionName}
      Runtime: ${preset.runtime}
      Handler: ${handlerLanguage(preset.runtime).handler}
      CodeUri: ./function
      Timeout: 60
      MemorySize: 512
      Policies:
        - Statement:
${statements.join('\n')}
  S3InvokePermission:
    Type: AWS::Lambda::Permission
    Properties:
      FunctionName: !Ref PipelineFunction
      Action: lambda:InvokeFunction
      Principal: s3.amazonaws.com
      SourceArn: ${bucketArn}
      SourceAccount: !Ref AWS::AccountId
Outputs:
  FunctionArn:
    Value: !GetAtt PipelineFunction.Arn
`;
}

/**
 * With no rules the `Filter` key is left out, as spreading `false` adds nothing.
 */
const notification = ({ event }: PipelinePreset, FilterRules: readonly FilterRule[]) => ({
  LambdaFunctionConfigurations: [
    {
      LambdaFunctionArn: '<FunctionArn output>',
      Events: [event],
      ...(FilterRules.length > 0 && { Filter: { Key: { FilterRules } } }),
    },
  ],
});
