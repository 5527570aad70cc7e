/**
 * The emojis of every picker, by theme and in the order shown. Each is one pictograph, one with the
 * selector that asks for its coloured form, or a flag: skin tones and joined sequences fall apart into
 * several signs on older systems.
 */
export const EMOJI_GROUPS: readonly string[][] = [
  // Faces
  "😀 😃 😄 😁 😆 😅 🤣 😂 🙂 🙃 😉 😊 😇 🥰 😍 🤩 😘 😗 😚 😙 🥲 😋 😛 😜 🤪 😝 🤑 🤗 🤭 🤫 🤔 🤐 🤨 " +
    "😐 😑 😶 😏 😒 🙄 😬 🤥 😌 😔 😪 🤤 😴 😷 🤒 🤕 🤢 🤮 🤧 🥵 🥶 🥴 😵 🤯 🤠 🥳 😎 🤓 🧐 😕 😟 🙁 " +
    "☹️ 😮 😯 😲 😳 🥺 😦 😧 😨 😰 😥 😢 😭 😱 😖 😣 😞 😓 😩 😫 🥱 😤 😡 😠 🤬 😈 👿 💀 💩 🤡 👻 👽 👾 🤖",
  // Cats
  "😺 😸 😹 😻 😼 😽 🙀 😿 😾",
  // Hands, bodies
  "👍 👎 👌 🤏 ✌️ 🤞 🤟 🤘 🤙 👈 👉 👆 👇 ☝️ ✋ 🤚 🖐️ 🖖 👋 ✊ 👊 🤛 🤜 👏 🙌 👐 🤲 🤝 🙏 ✍️ 💅 🤳 💪 🦵 " +
    "🦶 👂 👃 🧠 👀 👁️ 👅 👄 👤 👥 🗣️",
  // Love
  "❤️ 🧡 💛 💚 💙 💜 🖤 🤍 🤎 💔 ❣️ 💕 💞 💓 💗 💖 💘 💝 💟 💌 💋 💍 💐 🌹",
  // Signs, awards, money
  "💯 🔥 ✨ ⭐ 🌟 💫 💥 💢 💦 💤 ✅ ✔️ ❌ ❎ ❓ ❗ ⚠️ ⛔ 🚫 ♻️ 🏆 🥇 🥈 🥉 🎖️ 👑 💎 💰 💵 💳",
  // Feasts, food
  "🎉 🎊 🎈 🎁 🎂 🍰 🥂 🍾 🍻 🍺 🍷 🍹 ☕ 🍵 🍕 🍔 🍟 🌭 🌮 🍣 🍜 🍿 🍩 🍪 🍫 🍎 🍓 🍉",
  // Games, sports
  "🎮 🕹️ 🎲 🎯 🎳 🎰 🧩 ♟️ 🃏 ⚽ 🏀 🏈 ⚾ 🎾 🏐 🏓 🏸 🥊 🏒",
  // Travel
  "🚀 ✈️ 🚗 🏎️ 🚲 🚂 🏠 🏖️ 🗺️ 🌍",
  // Music, media, speech
  "🎵 🎶 🎤 🎧 🎸 🎹 🥁 🎺 🎻 🎙️ 🎬 🎥 📷 📸 📺 📻 🔊 🔇 📣 💬 💭 🗯️",
  // Work
  "💻 🖥️ ⌨️ 🖱️ 📱 ☎️ 💡 📌 📎 ✏️ 📝 📚 📈 ✉️ 📦 ⏰ ⏳ 🔧 🔨 ⚙️ 🔑 🔬",
  // Weather, nature; what also means something else stands in both groups
  "☀️ 🌤️ ⛅ ☁️ 🌧️ ⛈️ ❄️ ⛄ ⚡ 🌈 🌊 💧 💦 🌱 🌲 🌴 🌵 🍀 🍁 🌸 🌻 🌙 🪐 ⭐",
  // Flags
  "🏁 🚩 🏴 🏳️ 🇦🇲 🇧🇾 🇩🇪 🇪🇸 🇪🇺 🇫🇷 🇬🇧 🇰🇿 🇷🇺 🇺🇸 🇺🇿",
].map((group) => group.split(" "));
