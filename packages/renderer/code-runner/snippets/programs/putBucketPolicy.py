import json

s3_client = boto3.client('s3', region_name='<region>')

def put_bucket_policy(bucket_name, policy):
    """Replace the policy of a bucket"""
    try:
        # Validate JSON
        json.loads(policy)
        s3_client.put_bucket_policy(Bucket=bucket_name, Policy=policy)
        print(f"Bucket policy updated successfully for {bucket_name}")
    except json.JSONDecodeError as e:
        print(f"Invalid policy JSON: {e}")
        raise
    except ClientError as e:
        print(f"Error updating bucket policy: {e}")
        raise

def get_current_policy(bucket_name):
    """Read the policy that a new one has to begin with, as it replaces the old one"""
    try:
        return json.loads(s3_client.get_bucket_policy(Bucket=bucket_name)['Policy'])
    except ClientError as e:
        if e.response['Error']['Code'] == 'NoSuchBucketPolicy':
            return {'Version': '2012-10-17'}
        print(f"Error getting bucket policy: {e}")
        raise

# Usage
# This statement refuses outdated encryption, and gives nobody a right
statement = {
    'Sid': 'DenyOutdatedTls',
    'Effect': 'Deny',
    'Principal': '*',
    'Action': 's3:*',
    'Resource': ['<bucketArn>', '<objectsArn>'],
    'Condition': {'NumericLessThan': {'s3:TlsVersion': '1.2'}}
}
policy = get_current_policy('<bucketName>')
statements = policy.get('Statement', [])
if isinstance(statements, dict):
    statements = [statements]
others = [each for each in statements if each.get('Sid') != statement['Sid']]
policy['Statement'] = others + [statement]
put_bucket_policy('<bucketName>', json.dumps(policy, indent=2))
