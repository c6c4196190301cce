import { parseTime } from '../time'
import type { RecordingItem } from '../types/recording'
import type { AudioListItem } from '../types/records'

/** Gives a record of the service the form in which the lists show this phone's own. */
export function mapRemoteRecord(item: AudioListItem): RecordingItem {
  return {
    id: item.id,
    public_id: item.public_id,
    name: item.ai_title || item.file_name,
    time: timeText(item.created_at),
    duration: item.duration,
    status: 'success',
    process: 0,
    origin_path: '',
    file_path: '',
    file_path_oss_key: '',
    size: item.file_size,
    transcription_file_path: '',
    transcription_file_path_oss_key: item.transcript_oss_key,
    list_status: item.list_status,
    marks: [],
    attach: [],
    attachments: item.attachments,
    cover_img: '',
    source: item.source,
    file_url: item.file_url,
    transcript_id: item.transcript_id,
    transcript_status: item.transcript_status,
    format: item.format,
    ai_topics: item.ai_topics,
    ai_notes: '',
    user_notes: '',
    is_collect: item.is_collect,
    collect_time: timeText(item.collect_time),
    network_platform: item.network_platform,
    share_id: item.share_id,
    is_read: item.is_read,
    folder: item.folder,
    outputs: item.outputs,
    generation_status: item.generation_status,
  }
}

/** Records keep their times as ms since 1970 in text; "" for none. */
function timeText(date: string) {
  return String(parseTime(date) ?? '')
}
