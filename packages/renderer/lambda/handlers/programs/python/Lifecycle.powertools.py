@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 Lifecycle event", record_count=len(records))
    metrics.add_metric(name="LifecycleEvents", unit=MetricUnit.Count, value=len(records))

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        event_type = record["eventName"]
        logger.info("Lifecycle event", bucket=bucket, key=key, event_type=event_type)

        if "Transition" in event_type:
            logger.info("Object transitioned to different storage class", bucket=bucket, key=key)
            metrics.add_metric(name="StorageTransitions", unit=MetricUnit.Count, value=1)
            # Your own logic belongs here, such as telling who keeps track of the object.
        elif "Delete" in event_type and "DeleteMarker" not in event_type:
            logger.info("Object deleted by lifecycle policy", bucket=bucket, key=key)
            metrics.add_metric(name="LifecycleDeletes", unit=MetricUnit.Count, value=1)
            # Your own logic belongs here, such as removing what belonged to the object, or a log for audits.
        elif "DeleteMarkerCreated" in event_type:
            logger.info("Delete marker created by lifecycle", bucket=bucket, key=key)
            metrics.add_metric(name="LifecycleDeleteMarkers", unit=MetricUnit.Count, value=1)

    return {"status": "success", "processed": len(records)}
