s3 = boto3.client('s3', region_name='<region>')

def get_replication(bucket_name):
    try:
        configuration = s3.get_bucket_replication(Bucket=bucket_name)['ReplicationConfiguration']
    except ClientError as e:
        if e.response['Error']['Code'] == 'ReplicationConfigurationNotFoundError':
            print("No replication configured")
            return None
        raise
    print(f"Role: {configuration['Role']}")
    for rule in configuration['Rules']:
        print(f"Rule {rule.get('ID')}: {rule['Status']} -> {rule['Destination']['Bucket']}")
    return configuration

get_replication('<bucketName>')
