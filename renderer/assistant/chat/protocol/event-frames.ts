/** One event of a stream of server-sent events. */
export interface SseFrame {
  event: string
  data: string
}

function readFrame(block: string): SseFrame | undefined {
  let event = "message"
  const data: string[] = []
  for (const line of block.split("\n")) {
    if (line.startsWith("event:")) event = line.slice("event:".length).trim()
    if (line.startsWith("data:")) data.push(line.slice("data:".length).trimStart())
  }
  return data.length ? { event, data: data.join("\n") } : undefined
}

/** Takes the complete frames off what has arrived; the rest waits for the next piece. */
export function splitSseFrames(buffer: string): { frames: SseFrame[]; rest: string } {
  const blocks = buffer.replaceAll("\r\n", "\n").split("\n\n")
  const rest = blocks.pop()!
  return { frames: blocks.flatMap((block) => readFrame(block) ?? []), rest }
}
