@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 Replication event", record_count=len(records))

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        event_type = record["eventName"]
        logger.info("Replication event", bucket=bucket, key=key, event_type=event_type)

        if "Failed" in event_type:
            logger.error("Replication FAILED", bucket=bucket, key=key)
            metrics.add_metric(name="ReplicationFailed", unit=MetricUnit.Count, value=1)
            # Your own logic belongs here, such as an alert.
        elif "MissedThreshold" in event_type:
            logger.warning("Replication missed SLA threshold", bucket=bucket, key=key)
            metrics.add_metric(name="ReplicationSLAMissed", unit=MetricUnit.Count, value=1)
        elif "AfterThreshold" in event_type:
            logger.warning("Replication completed after threshold", bucket=bucket, key=key)
            metrics.add_metric(name="ReplicationLate", unit=MetricUnit.Count, value=1)
        elif "NotTracked" in event_type:
            logger.info("Replication not tracked", bucket=bucket, key=key)
            metrics.add_metric(name="ReplicationNotTracked", unit=MetricUnit.Count, value=1)

    return {"status": "success", "processed": len(records)}
