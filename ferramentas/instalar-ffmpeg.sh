#!/usr/bin/env bash
# Puts Debian 13's FFmpeg 7 beside the system's own, for trying the project on the version that users have,
# and prints the folder to put first on the PATH. It is kept outside the clone, so a machine pays once:
# a few minutes and 0.9 GB, as root on Debian. Where it can't be had, the script says why and fails.
set -euo pipefail
raiz=/var/tmp/quobrin-ffmpeg7

principal() {
  # Anyone may write into /var/tmp, and the programs in this folder are going to be run.
  [ ! -e "$raiz" ] || [ -n "$(find "$raiz" -maxdepth 0 -type d -user 0)" ] || parar "$raiz não é uma pasta do root."
  pronto || instalar
  "$raiz/programas/ffmpeg" -version | sed -n 1p >&2
  echo "$raiz/programas"
}

pronto() {
  [ -x "$raiz/programas/ffprobe" ]
}

instalar() {
  [ -f /etc/debian_version ] || parar "O FFmpeg 7 dos testes só se instala no Debian."
  if [ "$(id -u)" != 0 ]; then
    sudo -n true 2>/dev/null || parar "Para instalar o FFmpeg 7 dos testes: sudo $0"
    exec sudo -n bash "$0"
  fi
  # Two clones may ask at the same time: the second waits and finds the work done.
  [ -d "$raiz" ] || mkdir "$raiz" || [ -O "$raiz" ]
  exec 9<"$raiz"
  flock 9
  if pronto; then return; fi

  echo "Instalando o FFmpeg 7 em $raiz (alguns minutos, 0,9 GB)…" >&2
  export DEBIAN_FRONTEND=noninteractive
  # The update also fails over a single dead source of the person's, which needn't matter here.
  apt-get update -qq >&2 || true
  local espelho
  espelho=$(apt-get indextargets --format '$(REPO_URI)' 'Origin: Debian' 'Label: Debian' | sed -n 1p)
  [ -n "$espelho" ] || parar "O apt desta máquina não tem uma fonte de pacotes do Debian."
  command -v debootstrap >/dev/null || apt-get install -y -qq debootstrap >/dev/null
  # debootstrap can't go on from what a broken-off run has left.
  find "$raiz" -xdev -mindepth 1 -delete
  debootstrap --variant=minbase trixie "$raiz" "$espelho" >/dev/null || parar "O debootstrap falhou em $raiz."
  chroot "$raiz" sh -c 'apt-get update -qq && apt-get install -y -qq --no-install-recommends ffmpeg' \
    >"$raiz/apt.log" 2>&1 || parar "$(tail -n 20 "$raiz/apt.log")"
  escrever_atalhos
}

# Each program is started by its own system's loader. ffprobe comes last: where it is, all is there.
escrever_atalhos() {
  local libs programa
  libs=$(echo "$raiz"/usr/lib/*-linux-gnu)
  mkdir -p "$raiz/programas"
  for programa in ffmpeg ffprobe; do
    # The usual links to blas and lapack point outside this root, so their folders are named.
    printf '#!/bin/sh\nexec "%s" --library-path "%s" "%s" "$@"\n' "$(echo "$libs"/ld-linux-*.so.*)" \
      "$libs:$libs/pulseaudio:$libs/blas:$libs/lapack" "$raiz/usr/bin/$programa" >"$raiz/programas/$programa"
    chmod +x "$raiz/programas/$programa"
  done
}

parar() {
  echo "$1" >&2
  exit 1
}

principal
