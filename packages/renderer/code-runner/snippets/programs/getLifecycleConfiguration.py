s3 = boto3.client('s3', region_name='<region>')

def get_lifecycle_rules(bucket_name):
    try:
        rules = s3.get_bucket_lifecycle_configuration(Bucket=bucket_name).get('Rules', [])
    except ClientError as e:
        if e.response['Error']['Code'] == 'NoSuchLifecycleConfiguration':
            print("No lifecycle configuration found")
            return []
        raise
    for rule in rules:
        print(f"Rule: {rule.get('ID')} ({rule['Status']})")
        for transition in rule.get('Transitions', []):
            print(f"  Transition after {transition.get('Days')} days -> {transition['StorageClass']}")
    return rules

get_lifecycle_rules('<bucketName>')
