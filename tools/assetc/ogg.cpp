#include "assetc/ogg.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <stdexcept>

namespace art {

std::string ogg(const std::vector<const std::vector<float>*>& channels, int rate, float quality) {
  vorbis_info info;
  vorbis_comment comment;
  vorbis_dsp_state coder;
  vorbis_block block;
  ogg_stream_state stream;
  vorbis_info_init(&info);
  if (vorbis_encode_init_vbr(&info, static_cast<long>(channels.size()), rate, quality) != 0)
    throw std::runtime_error("Vorbis refuses this rate");
  vorbis_comment_init(&comment), vorbis_analysis_init(&coder, &info), vorbis_block_init(&coder, &block);
  ogg_stream_init(&stream, 1);

  std::string out;
  const auto writePages = [&](int (*next)(ogg_stream_state*, ogg_page*)) {
    for (ogg_page page; next(&stream, &page);) {
      out.append(reinterpret_cast<const char*>(page.header), page.header_len);
      out.append(reinterpret_cast<const char*>(page.body), page.body_len);
    }
  };
  ogg_packet headers[3];
  vorbis_analysis_headerout(&coder, &comment, &headers[0], &headers[1], &headers[2]);
  for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
  writePages(ogg_stream_flush);

  const size_t size = channels[0]->size();
  for (size_t at = 0, n = 1; n > 0; at += n) {  // a last round of no samples ends the stream
    n = std::min<size_t>(1024, size - at);
    float** samples = vorbis_analysis_buffer(&coder, 1024);
    for (size_t c = 0; c < channels.size(); ++c) std::copy_n(channels[c]->begin() + at, n, samples[c]);
    vorbis_analysis_wrote(&coder, static_cast<int>(n));
    while (vorbis_analysis_blockout(&coder, &block) == 1) {
      vorbis_analysis(&block, nullptr), vorbis_bitrate_addblock(&block);
      for (ogg_packet packet; vorbis_bitrate_flushpacket(&coder, &packet);) ogg_stream_packetin(&stream, &packet);
      writePages(ogg_stream_pageout);
    }
  }
  writePages(ogg_stream_flush);
  ogg_stream_clear(&stream), vorbis_block_clear(&block), vorbis_dsp_clear(&coder);
  vorbis_comment_clear(&comment), vorbis_info_clear(&info);
  return out;
}

}  // namespace art
