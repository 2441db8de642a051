s3 = boto3.client('s3', region_name='<region>')

def get_notifications(bucket_name):
    response = s3.get_bucket_notification_configuration(Bucket=bucket_name)
    print(f"Lambda: {len(response.get('LambdaFunctionConfigurations', []))} configs")
    print(f"SQS: {len(response.get('QueueConfigurations', []))} configs")
    print(f"SNS: {len(response.get('TopicConfigurations', []))} configs")
    return response

get_notifications('<bucketName>')
