/** The first level of the topics that this program knows. */
export const TopicRoot = '$TV';
/** Takes print links. */
export const UrlTopic = `${TopicRoot}/url`;
/** Tells what becomes of commands. */
export const StatusTopic = `${TopicRoot}/status`;
